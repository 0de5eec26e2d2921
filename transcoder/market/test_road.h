// For tests and benchmarks: a small market whose quotes go all the way to its files, in the middle of the
// morning.
#pragma once

#include <stdexcept>

#include "transcoder/market/quote_road.h"
#include "transcoder/market/test_market.h"

namespace transcoder {

class TestRoad : public TestMarket {
public:
    TestRoad(int market, const std::vector<QuoteRecord>& stocks, const EngineSettings& settings = {})
        : TestMarket(market, stocks, settings) {
        context.needsFullInit = true;
        context.clock.SetMinute(600);
        if (!writer.nowFiles.InitNowFiles() || !writer.trendFiles.InitTrendData() ||
            !writer.tickFile.InitTickData())
            throw std::runtime_error("no files for the test");
    }

    bool Update(const QuoteRecord& quote, QuoteRoad::Push push = QuoteRoad::Push::kUnlessLevel2) {
        return road.UpdateQuote(quote, push);
    }
    const L2SnapshotRecord& Stock(int position) const { return context.day->Snapshot(position); }

    RealtimeWriter writer{context};
    QuoteRoad road{context, writer};
};

// A quote with a trade of the day so far and a book around its price.
inline QuoteRecord MakeTrade(int market, int category, std::string_view code, uint32_t last, double volume) {
    QuoteRecord quote = MakeQuote(market, category, code, "");
    quote.open = quote.last = last;
    quote.volume = volume;
    quote.amount = volume * last / 1000;
    quote.bids[0] = {last - 10, 5000};
    quote.asks[0] = {last + 10, 7000};
    return quote;
}

}  // namespace transcoder
