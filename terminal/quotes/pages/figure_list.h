// What the financial list and the sector analysis share: a line of titles over pages of rows with a box
// around one name, their keys, and the way in through the list selector.
#pragma once

#include <optional>

#include "terminal/core/draw/painter.h"
#include "terminal/core/menus/list_selector.h"
#include "terminal/core/paged_list.h"

namespace terminal {

// What the key of a pass asks for; each screen takes what it knows.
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

// Behind the common keys. "-" switches the context's page turning.
ListKeyActions HandleListKeys(Terminal& terminal);
void DrawListCursorBox(Painter& paint, int row, bool isOn);

class FigureList {
public:
    virtual ~FigureList() = default;

protected:
    static constexpr int kRowsPerPage = 23;
    static constexpr int kHeadY = 3;

    enum class Part { kNothing, kRows, kAll };

    explicit FigureList(Terminal& terminal) : terminal_(terminal) {}

    void RunPass();
    // At the end of the first pass in which nothing covers the page.
    void DrawAnew(Part part) { due_ = std::max(due_, part); }
    void DrawHeadLine();

    Terminal& terminal_;
    PagedList cursor_{kRowsPerPage};

private:
    // Once a pass until it gives a list, unless the screen was entered directly.
    virtual std::optional<int> ChooseList() = 0;
    // For the context's list, which was just chosen or else given by a jump or the way back.
    virtual void Build(bool wasChosen) = 0;
    // Once a pass, with or without a key.
    virtual void Act(const ListKeyActions& actions) = 0;
    // Both find their place cleared.
    virtual void DrawHead() = 0;
    virtual void DrawRow(int position, int y) = 0;

    // False while the user is choosing.
    bool Enter();
    void Draw();

    Part due_ = Part::kAll;
    // Where the cursor's box stands on the picture.
    std::optional<int> boxedRow_;
};

}  // namespace terminal
