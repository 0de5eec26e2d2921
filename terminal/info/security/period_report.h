// The table of a security's bars. The window's item is the period of the chart that it belongs to.
#pragma once

#include "terminal/core/terminal.h"
#include "terminal/info/security/table_page.h"

namespace terminal {

class PeriodReport : public TablePage {
public:
    explicit PeriodReport(Terminal& terminal) : TablePage(terminal, 1) {}

private:
    BarPeriod Period() const;
    TableLayout Layout() const override;
    int Load() override;
    void DrawRow(int row, Point at) const override;
    void DrawVolume(Point at, double volume) const;

    Bars bars_;
};

}  // namespace terminal
