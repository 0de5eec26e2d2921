// The right-hand box's view of the prices that the last close worked out for today, under the ratios.
#pragma once

#include <vector>

#include "terminal/core/draw/painter.h"
#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

class CdpView {
public:
    explicit CdpView(Terminal& terminal) : terminal_(terminal) {}

    // Only a full draw reads the files.
    void Draw(const PanelCommand& command, StockRef stock);

private:
    struct Cell {
        Point at;
        const char* label;
        int priceX;
        // 0 for a security that has none.
        int32_t price;
    };

    std::vector<Cell> ReadCells(StockRef stock) const;

    Terminal& terminal_;
    std::vector<Cell> cells_;
};

}  // namespace terminal
