// The day's trades of the one security that was last asked for. The receiver adds its new ones.
#pragma once

#include <span>

#include "terminal/core/base/session.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

class TradeCache {
public:
    static constexpr size_t kCapacity = 32767;

    TradeCache(const Session& session, const QuoteTables& tables) : session_(session), tables_(tables) {}

    // Oldest first, valid until the next call of either operation. Nothing when they can't be had.
    std::optional<std::span<const TickRecord>> LoadTodayTrades(StockRef stock);
    // After every quote of a security, with the trend position that came with it: a trade of the one that is
    // held is added.
    void NoteQuote(StockRef stock, int16_t minute);

private:
    const Session& session_;
    const QuoteTables& tables_;
};

}  // namespace terminal
