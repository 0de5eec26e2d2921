// What the financial list and the sector analysis share: a line of titles over pages of rows with a box
// around one name, and their keys.
#pragma once

#include <optional>

#include "terminal/core/draw/painter.h"
#include "terminal/core/menus/page.h"
#include "terminal/core/paged_list.h"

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
    // Entered behind "#".
    std::optional<int> sortColumn;
};

ListKeyActions ListKeyActionsOf(Key key, std::string_view typed);
void DrawListCursorBox(Painter& paint, int row, bool isOn);

class FigureList : public Page {
public:
    // "-" switches the turning of the pages.
    void HandleKey(Key key, std::string_view typed) final;
    void Draw(Due due) final;

protected:
    static constexpr int kRowsPerPage = 23;
    static constexpr int kHeadY = 3;

    explicit FigureList(Terminal& terminal) : terminal_(terminal) {}

    // The rest follows at the end of the pass.
    void DrawRowsAnew() { areRowsDue_ = true; }
    void DrawHeadLine();

    Terminal& terminal_;
    PagedList cursor_{kRowsPerPage};

private:
    virtual void Act(const ListKeyActions& actions) = 0;
    // Both find their place cleared.
    virtual void DrawHead() = 0;
    virtual void DrawRow(int position, int y) = 0;

    bool areRowsDue_ = true;
    // Where the cursor's box stands on the picture.
    std::optional<int> boxedRow_;
};

}  // namespace terminal
