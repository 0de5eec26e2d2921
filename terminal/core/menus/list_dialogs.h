// The two dialogs that a screen opens over its page. While one is open the context names it, the common keys
// are off and the page isn't to be drawn; the screen runs it once a pass, and it uses every key up. Closed,
// it gives the page back.
#pragma once

#include <string>
#include <vector>

#include "terminal/core/menus/choice_box.h"
#include "terminal/core/menus/picking.h"
#include "terminal/core/tables/custom_lists.h"

namespace terminal {

// Empty when the list has the change, also in its file.
std::string_view FailureText(ListChange change);

// Stores the window's security in a self-selected list, or puts the window's list in the place of one.
class SaveToCustomListDialog {
public:
    enum class Subject { kStock, kList };

    explicit SaveToCustomListDialog(Terminal& terminal);

    // For the security or the list that the window has now.
    void Open(Subject subject);
    // Esc cancels; once it has told how the saving went, any key closes it.
    void Run();
    void Close() { box_.Close(); }
    bool IsOpen() const { return box_.IsOpen(); }

private:
    void Save();
    void DrawConfirmation(int list);

    Terminal& terminal_;
    ChoiceBox box_;
    Subject subject_ = Subject::kStock;
    Place place_;
    std::string name_;
    bool isDone_ = false;
};

struct ExRightsPoint {
    PickState state = PickState::kOpen;
    // YYYYMMDD, the first day of the interval chosen; else 0.
    int32_t date = 0;
};

// Offers the intervals between the last ten ex-rights days of the window's security.
class ExRightsChooser {
public:
    explicit ExRightsChooser(Terminal& terminal);

    void Open();
    // Without any interval Enter cancels too.
    ExRightsPoint ChooseExRightsPoint();
    void Close() { box_.Close(); }
    bool IsOpen() const { return box_.IsOpen(); }

private:
    Terminal& terminal_;
    ChoiceBox box_;
    // The newest first.
    std::vector<int32_t> starts_;
};

}  // namespace terminal
