#include "terminal/info/security/price_table.h"

#include <algorithm>

#include "common/volume.h"

namespace terminal {

std::vector<PriceVolume> BuildPriceTable(const std::vector<Trade>& trades) {
    std::vector<PriceVolume> single;
    for (const auto& [tick, before] : trades)
        if (tick.price >= 0)
            single.push_back({tick.price, ScaledVolumeToReal(ScaledVolumeDiff(tick.volume, before.volume))});
    std::ranges::sort(single, std::greater(), &PriceVolume::price);
    std::vector<PriceVolume> table;
    for (const PriceVolume& trade : single) {
        if (table.empty() || table.back().price != trade.price) table.push_back({trade.price});
        table.back().volume += trade.volume;
    }
    return table;
}

int PriceTable::Load() {
    rows_ = BuildPriceTable(terminal_.trades.LoadTodayTrades(Stock()));
    return static_cast<int>(rows_.size());
}

void PriceTable::DrawRow(int row, Point at) const {
    constexpr int kPriceX = 16;
    constexpr int kVolumeX = 87;
    DrawPrice({at.x + kPriceX, at.y}, rows_[row].price);
    terminal_.paint.DrawCurrentVolume({at.x + kVolumeX, at.y}, Font::k16,
                                      common::PackVolume(rows_[row].volume), Stock());
}

}  // namespace terminal
