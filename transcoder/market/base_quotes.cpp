#include "transcoder/market/base_quotes.h"

#include <algorithm>

#include "transcoder/base/log.h"

namespace transcoder {

bool IsBaseQuoteWanted(int market, const CQuoteDriver& base, int date, const QuoteRecord& quote) {
    if (market == kHongKong || quote.changed == 0) return false;
    const int mark = quote.changed;
    if (market == kShenzhen && std::ranges::count(kShenzhenFileMarks, mark) > 0)
        return base.IsQuoteReady(date);
    if (quote.classCode == kNoSecurity) return false;
    const bool isCsiIndex = market == kShanghai && quote.category == 0 && mark == kCsiIndexMark;
    return isCsiIndex ? base.IsIndexQuoteReady(date) : base.IsQuoteReady(date);
}

bool ApplyBaseQuotes(MarketContext& context, QuoteRoad& road, TickFile& ticks) {
    MarketHost& host = context.host;
    CQuoteDriver* source = host.SelectQuoteDriver(context.market);
    if (host.state.g_nSourceLevel[context.market] < kLevel1) return false;
    CQuoteDriver* base = host.GetBaseDriver(context.market);
    if (!base) WriteLogFormat(kLogSystem, "[%s]基础码表信息error", context.names.name);
    if (!base || !source) return false;

    bool hasApplied = false;
    QuoteRecord quote;
    for (std::string code; source->PopNewCode(code);) {
        const int index = base->FindCodeIndex(code);
        if (!base->GetStockByIndex(index, quote) ||
            !IsBaseQuoteWanted(context.market, *base, context.clock.Date(), quote))
            continue;
        // Reads the record once more and clears its mark: it may have changed since.
        if (!base->TakeStock(index, quote)) continue;
        road.UpdateQuote(quote, QuoteRoad::Push::kAlways);
        ++host.state.g_TrafficStats.infoRecords;
        if (const int position = context.day->FindStock(code); position >= 0) ticks.FlushOldTicks(position);
        hasApplied = true;
    }
    return hasApplied;
}

}  // namespace transcoder
