// What the lists of figures share: a line of titles over pages of rows with a box as the cursor, and their
// keys.
#pragma once

#include <optional>

#include "terminal/core/menus/page.h"
#include "terminal/core/paged_list.h"
#include "terminal/quotes/pages/name_column.h"

namespace terminal {

// What a key asks for; each screen takes what it knows.
struct ListKeyActions {
    Step row = Step::kNone;
    PageCommand page = PageCommand::kNone;
    // "/" and "*".
    Step order = Step::kNone;
    bool open = false;
    bool switchColumns = false;
    bool nextList = false;
    bool nextSortColumn = false;
    // Entered, or sent by a function key.
    std::string_view command = {};
    // Entered behind "#"; 0 for what is no number.
    std::optional<int> number;
};

ListKeyActions ListKeyActionsOf(Key key, std::string_view typed);

class FigureList : public Page {
public:
    // "-" switches the turning of the pages.
    void HandleKey(Key key, std::string_view typed) final;
    void Draw(Due due) final;

protected:
    static constexpr PageRows kRows{.count = 23, .top = 24, .gap = 2, .font = Font::k16};
    static constexpr int kHeadY = 3;
    // Right edges of the cursor: around the name, or around the row.
    static constexpr int kNameRight = 68;
    static constexpr int kRowRight = 637;

    explicit FigureList(Terminal& terminal, const PageRows& rows = kRows, int cursorRight = kNameRight)
        : terminal_(terminal), cursor_(rows.count), rows_(rows), cursorRight_(cursorRight) {}

    // The rest follows at the end of the pass.
    void DrawRowsAnew() { areRowsDue_ = true; }
    // Right above the rows.
    void DrawHeadLine();
    // False when the page is the same.
    bool ShowPage(PageCommand command);

    Terminal& terminal_;
    PagedList cursor_;

private:
    virtual void Act(const ListKeyActions& actions) = 0;
    // These find their place cleared.
    virtual void DrawHead() = 0;
    // What stands on a page beside its rows.
    virtual void DrawPage() {}
    virtual void DrawRow(int position, int y) = 0;
    // Whether the row is to be drawn again by itself.
    virtual bool IsNews(int /*position*/) { return false; }

    const PageRows rows_;
    const int cursorRight_;
    bool areRowsDue_ = true;
    // Where the cursor's box stands on the picture.
    std::optional<int> boxedRow_;
};

}  // namespace terminal
