// The box that lists all that the typed command can mean.
#pragma once

#include "terminal/core/menus/wizard_search.h"
#include "terminal/core/popups/popup_stack.h"

namespace terminal {

class KeyboardWizard : public Popup {
public:
    explicit KeyboardWizard(Terminal& terminal) : terminal_(terminal) {}

    // For the command as it now stands; opens the box when it is closed.
    void Search();

    Rect Area() const override { return kRightBoxArea; }
    void Draw(Painter& paint) override;
    // Leaves the characters of the command and Backspace. Of the others some move the cursor or take the
    // candidate: Enter opens a security, or a block that has no command, and "+" makes it the overlay; any
    // other candidate is left as the key or the command that it stands for. All the rest close the box and
    // clear the command.
    Key HandleKey(Key key) override;

private:
    Key Take(Key key);
    void OpenList(int list);
    Key DropCommand();
    int Count() const { return static_cast<int>(candidates_.size()); }

    Terminal& terminal_;
    std::vector<WizardCandidate> candidates_;
    // Among all candidates.
    int cursor_ = 0;
};

}  // namespace terminal
