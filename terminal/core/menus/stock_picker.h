// The grid in which the user chooses a security of the window's list. See picking.h for how it is run.
#pragma once

#include <vector>

#include "platform/screen/picture.h"
#include "terminal/core/menus/picking.h"

namespace terminal {

// Pages of names, row by row. Places count from 0 through all pages.
struct StockGrid {
    static constexpr int kColumns = 8;
    static constexpr int kRows = 14;
    static constexpr int kPageCells = kColumns * kRows;

    static int PageStart(int place) { return place / kPageCells * kPageCells; }
    // Of the name; the cursor's frame lies around it.
    static platform::Rect Cell(int place);
    // The arrows go round within the page; PgUp and PgDn stop at the ends.
    static int Moved(int place, int count, Key key);
};

class StockPicker {
public:
    explicit StockPicker(Terminal& terminal) : terminal_(terminal) {}

    // Opens it when it is closed. What is chosen becomes the window's security. An index also leads the
    // window to its own screen, so that the first-entry flag is set.
    PickState RunStockPicker();

private:
    void Open();
    void Take(StockRef stock);
    void MoveCursor(int to);
    void DrawPage();
    void DrawFrame(bool highlighted);

    Terminal& terminal_;
    std::vector<StockRef> stocks_;
    int cursor_ = 0;
};

}  // namespace terminal
