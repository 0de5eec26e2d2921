// For tests: the ticks that the panels with tick rows are shown with.
#pragma once

#include "terminal/core/tables/test_ticks.h"
#include "terminal/quotes/test_scene.h"

namespace terminal {

// Shares and trades are those of the day so far.
inline common::TickRecord TickAt(int minute, uint32_t price, uint32_t shares, uint32_t trades,
                                 uint32_t bid = 0, uint32_t ask = 0) {
    common::TickRecord tick = MakeTick(minute, price, shares);
    tick.tradeCount = trades;
    tick.overBid = common::TickRecord::Over(price, bid);
    tick.overAsk = common::TickRecord::Over(price, ask);
    return tick;
}

// Six of the bank, around the midday break. Two of them are no trades: one tells a price, the other a book.
inline void PutBankTicks(QuoteTables& tables) {
    common::NowRecord& record = TradeBank(tables).record;
    record.stock.buyVolume = 734'500;
    record.stock.sellVolume = common::PackVolume(3e9);
    PutTickBlock(
        kShanghai, 0,
        std::vector{TickAt(0, 10050, 1200, 99, 10040, 10050), TickAt(120, 10040, 1500, 199, 10030, 0),
                    TickAt(121, 10100, 1500, 199, 0, 10200), TickAt(121, 0, 1500, 199, 0, 10200),
                    TickAt(122, 9900, 1'236'000, 300), TickAt(240, 10250, 13'581'600, 305)});
}

}  // namespace terminal
