#include "terminal/core/tables/tick_figures.h"

#include "terminal/core/tables/quote_figures.h"

namespace terminal {
namespace {

int64_t GrowthOf(const TickRecord& tick, const TickRecord& before) {
    return int64_t{tick.tradeValue} - before.tradeValue;
}

// Contracts that opened a position make the open interest grow, the others make it shrink.
int64_t Contracts(const SideData& side, StockRef stock, const TickRecord& tick, const TickRecord& before,
                  int direction) {
    const auto volume =
        static_cast<int64_t>(ScaledVolumeToReal(ScaledVolumeDiff(tick.volume, before.volume)));
    return (volume + direction * GrowthOf(tick, before)) / std::max(side.volumeDivisors[stock.category], 1);
}

}  // namespace

TickRecord DayStart(const QuoteTables& tables, StockRef stock, const TickRecord& first) {
    return {.bid = first.bid,
            .ask = first.ask,
            .tradeValue = stock.market == kFutures ? OpeningInterest(tables.Slot(stock)) : 0};
}

// Hong Kong also has ticks before its open.
int ClockMinuteOf(const TickRecord& tick, const common::TradingPeriods& periods) {
    if (tick.minute < 0) return common::TrendIndexToMinute(0, periods) + tick.minute;
    return common::TrendIndexToMinute(tick.minute, periods);
}

int64_t SideOfPrice(int32_t price, int32_t bid, int32_t ask) {
    return bid > 0 && ask > 0 ? int64_t{price} * 2 - bid - ask : (ask > 0) - (bid > 0);
}

int64_t TradesIn(const SideData& side, StockRef stock, const TickRecord& tick, const TickRecord& before) {
    if (stock.market == kFutures) return Contracts(side, stock, tick, before, 1);
    // Not every source counts the trades. Behind such a one the count is that of the whole day.
    const bool isFirstCount = before.tradeValue == 0 && before.volume != 0;
    return isFirstCount ? 0 : GrowthOf(tick, before);
}

int64_t ClosedContracts(const SideData& side, StockRef stock, const TickRecord& tick,
                        const TickRecord& before) {
    return Contracts(side, stock, tick, before, -1);
}

}  // namespace terminal
