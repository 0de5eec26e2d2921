// Quotes of a whole market on their way to its files, one security after the other as a source brings them. A
// changed one should cost little more than the bare writes of the same bytes.
#include <benchmark/benchmark.h>

#include "transcoder/market/test_road.h"

namespace {

using namespace transcoder;

constexpr int kStocks = 5000;

std::vector<QuoteRecord> MakeStocks() {
    std::vector<QuoteRecord> stocks;
    for (int i = 0; i < kStocks; ++i)
        stocks.push_back(MakeTrade(kShanghai, 1, common::Format("%06d", 600000 + i), 10000, 100));
    return stocks;
}

// With a Level-2 source, whose own thread pushes to the terminals.
void UpdateAll(benchmark::State& state, double newVolume) {
    std::vector<QuoteRecord> stocks = MakeStocks();
    TestRoad market(kShanghai, stocks);
    market.host.state.g_nSourceLevel[kShanghai] = kLevel2;
    for (const QuoteRecord& quote : stocks) market.Update(quote);
    size_t next = 0;
    for (auto _ : state) {
        QuoteRecord& quote = stocks[next++ % stocks.size()];
        quote.volume += newVolume;
        market.Update(quote);
        market.host.broadcast.clear();
    }
}

void BM_UnchangedQuote(benchmark::State& state) { UpdateAll(state, 0); }
BENCHMARK(BM_UnchangedQuote);

void BM_ChangedQuote(benchmark::State& state) { UpdateAll(state, 100); }
BENCHMARK(BM_ChangedQuote);

// The quote, its tick and the head of the tick's block.
void BM_BareWrites(benchmark::State& state) {
    const TestRoad market(kShanghai, MakeStocks());
    MFile quotes, ticks;
    quotes.Open(market.context.files.PathOf(RealtimeFile::kNow), kFileRead | kFileWrite);
    ticks.Open(market.context.files.PathOf(RealtimeFile::kTick), kFileRead | kFileWrite);
    const common::NowRecord quote{};
    const common::TickRecord tick{};
    const common::TickBlockHead head{};
    size_t next = 0;
    for (auto _ : state) {
        const auto stock = static_cast<int>(next++ % kStocks);
        const int64_t block = market.context.day->layout.FirstTickBlock(stock);
        quotes.WriteAt(stock * int64_t{sizeof(quote)}, &quote, sizeof(quote));
        ticks.WriteAt(block + sizeof(head), &tick, sizeof(tick));
        ticks.WriteAt(block, &head, sizeof(head));
    }
}
BENCHMARK(BM_BareWrites);

}  // namespace
