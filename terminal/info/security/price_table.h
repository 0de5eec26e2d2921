// The table of the prices that a security was traded at today, with the volume of each.
#pragma once

#include <vector>

#include "terminal/core/terminal.h"
#include "terminal/info/security/table_page.h"

namespace terminal {

struct PriceVolume {
    int32_t price = 0;
    double volume = 0;
    bool operator==(const PriceVolume&) const = default;
};

// The highest price first.
std::vector<PriceVolume> BuildPriceTable(const std::vector<Trade>& trades);

class PriceTable : public TablePage {
public:
    explicit PriceTable(Terminal& terminal) : TablePage(terminal, 4) {}

private:
    TableLayout Layout() const override { return {"分价表", {{"成交价", 16, 79}, {"分量", 103}}}; }
    int Load() override;
    void DrawRow(int row, Point at) const override;

    std::vector<PriceVolume> rows_;
};

}  // namespace terminal
