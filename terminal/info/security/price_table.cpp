#include "terminal/info/security/price_table.h"

#include <algorithm>

#include "common/volume.h"

namespace terminal {

std::vector<PriceVolume> BuildPriceTable(std::span<const TickRecord> trades) {
    std::vector<PriceVolume> single;
    uint32_t before = 0;
    for (const TickRecord& trade : trades) {
        if (trade.price >= 0 && trade.volume != before)
            single.push_back({trade.price, ScaledVolumeToReal(ScaledVolumeDiff(trade.volume, before))});
        before = trade.volume;
    }
    std::ranges::sort(single, std::greater(), &PriceVolume::price);
    std::vector<PriceVolume> table;
    for (const PriceVolume& trade : single) {
        if (table.empty() || table.back().price != trade.price) table.push_back({trade.price});
        table.back().volume += trade.volume;
    }
    return table;
}

int PriceTable::Load() {
    rows_ =
        BuildPriceTable(terminal_.trades.LoadTodayTicks(Stock()).value_or(std::span<const TickRecord>()));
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
