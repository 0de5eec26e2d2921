// For tests: tick files.
#pragma once

#include "terminal/core/tables/test_data_tree.h"

namespace terminal {

inline common::TickRecord MakeTick(int minute, uint32_t price, uint32_t volume) {
    common::TickRecord tick{};
    tick.trendIndex = static_cast<uint16_t>(minute);
    tick.price = price;
    tick.volume = volume;
    tick.amount = static_cast<float>(volume) * 10;
    return tick;
}

// The block with that number, in a made market's file of 500 ticks a block. A next block of -1 is none.
template <class Tick = common::TickRecord>
void PutTickBlock(int market, int block, const std::vector<Tick>& ticks, int nextBlock = -1) {
    constexpr int kBlockSize = 6 + 500 * sizeof(Tick);
    const common::TickBlockHead head{static_cast<uint16_t>(ticks.size()),
                                     nextBlock < 0 ? -1 : nextBlock * kBlockSize};
    std::string bytes(common::RecordText(head));
    PutBytes(BuildMarketFilePath(market, MarketFile::kTicks), block * kBlockSize,
             bytes.append(common::TextOf(common::ArrayBytes(ticks))));
}

}  // namespace terminal
