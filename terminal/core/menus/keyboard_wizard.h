// The box that lists all that the typed command can mean. The common keys drive it.
#pragma once

#include "platform/screen/picture.h"
#include "terminal/core/menus/wizard_search.h"

namespace terminal {

struct Terminal;

class KeyboardWizard {
public:
    explicit KeyboardWizard(Terminal& terminal) : terminal_(terminal) {}

    // For the command as it now stands; opens the box when it is closed.
    void Search();
    // The context's key moves the cursor or takes the candidate. Enter opens a security, and "+" makes it the
    // overlay; any other candidate is left in the context as the key or the command that it stands for.
    void HandleKey();
    void Close();

private:
    void Open();
    void MoveCursor(int to);
    void DrawWizardPage();
    void DrawWizardCursor(bool shown);
    void Take(const WizardCandidate& candidate);
    void DropKeyAndCommand();
    int Count() const { return static_cast<int>(candidates_.size()); }

    Terminal& terminal_;
    platform::SavedBlock covered_;
    std::vector<WizardCandidate> candidates_;
    // Among all candidates.
    int cursor_ = 0;
};

}  // namespace terminal
