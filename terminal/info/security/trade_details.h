// The table of a security's trades of today, in two blocks. Of a future it tells the contracts that each
// trade opened and closed.
#pragma once

#include <vector>

#include "terminal/core/terminal.h"
#include "terminal/info/security/table_page.h"

namespace terminal {

class TradeDetails : public TablePage {
public:
    explicit TradeDetails(Terminal& terminal) : TablePage(terminal, 2) {}

private:
    TableLayout Layout() const override;
    int Load() override;
    void DrawRow(int row, Point at) const override;
    void DrawNotes() const override;

    void DrawTrade(Point at, const TickRecord& trade, const TickRecord& before) const;
    void DrawContracts(Point at, const TickRecord& trade, const TickRecord& before) const;

    std::vector<Trade> trades_;
};

}  // namespace terminal
