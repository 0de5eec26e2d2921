// The two boxes over a page that ask for one of the self-selected lists, or for an interval between ex-rights
// days.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "terminal/core/menus/choice_box.h"
#include "terminal/core/tables/custom_lists.h"

namespace terminal {

// Of a change that isn't in its file. It will be later, but a guest's holds for this run only.
std::string_view NotSavedText(const User& user);
// In the hint's place: that, or why else it isn't there.
void TellNotSaved(Terminal& terminal, ListChange change = ListChange::kNotSaved);
void TellIfNotSaved(Terminal& terminal, ListChange change);
// From the first list, where the user doesn't see it.
void TellRemoval(Terminal& terminal, ListChange change);

// Stores the window's security in a self-selected list, or puts the window's list in the place of one.
class SaveToCustomListDialog : public ChoiceBox {
public:
    enum class Subject { kStock, kList };

    explicit SaveToCustomListDialog(Terminal& terminal);

    // For the security or the list that the window has now.
    void Open(Subject subject);
    void Draw(Painter& paint) override;
    // Esc cancels; once it has told how the saving went, any key closes it.
    Key HandleKey(Key key) override;

private:
    void Save();
    void DrawLists(Painter& paint) const;
    void DrawConfirmation(Painter& paint) const;

    Subject subject_ = Subject::kStock;
    Place place_;
    std::string name_;
    // Of the saving, once it was tried.
    std::optional<ListChange> outcome_;
};

// Offers the intervals between the last ten ex-rights days of a security.
class ExRightsChooser : public ChoiceBox {
public:
    // Gets the first day of the interval as YYYYMMDD.
    using Chosen = std::function<void(int32_t date)>;

    explicit ExRightsChooser(Terminal& terminal);

    void Open(StockRef stock, Chosen chosen);
    void Draw(Painter& paint) override;
    // Esc cancels, and so does Enter without any interval.
    Key HandleKey(Key key) override;

private:
    Chosen chosen_;
    int32_t today_ = 0;
    // The newest first.
    std::vector<int32_t> starts_;
};

}  // namespace terminal
