// A market's opening, and its quotes on their way to the files, one security after the other as a source
// brings them. A changed quote should cost little more than the bare writes of the same bytes.
#include <benchmark/benchmark.h>

#include "transcoder/base/close_file.h"
#include "transcoder/market/market_data.h"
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

// Of the largest market, with its pauses left out: made for a new day, or reloaded.
void OpenMarket(benchmark::State& state, bool isNewDay) {
    constexpr int kLargest = 30000;
    std::vector<QuoteRecord> stocks;
    for (int i = 0; i < kLargest; ++i)
        stocks.push_back(MakeTrade(kShenzhen, i < 500 ? 0 : 1, common::Format("%06d", i), 10000, 100));
    const platform::TestFolder folder;
    MCloseFile::Start();
    common::KindFile kinds{};
    kinds.categoryCounts[kShenzhen] = 2;
    for (common::KindRecord& kind : kinds.kinds[kShenzhen]) kind.periods = {2, {{930, 1130}, {1300, 1500}}};
    platform::CreateFolder("cfg");
    platform::ReplaceFile("cfg\\rukkind.cfg", common::TextOf(common::RecordBytes(kinds)));

    for (auto _ : state) {
        state.PauseTiming();
        TestHost host;
        TestDriver driver(host, stocks);
        host.baseDriver = &driver;
        host.state.spaceNeeds[kShenzhen].stocks = kLargest;
        host.state.g_bForceFullInit[kShenzhen] = isNewDay;
        auto market = std::make_unique<CMarketData>(host, kShenzhen);
        market->GetPacing().SkipPauses();
        state.ResumeTiming();
        bool isOpen = market->LoadCategories();
        const bool isFull = market->CheckFullInit();
        isOpen =
            isOpen && market->AllocSpace() && (!isFull || market->InitCodeTable()) && market->InitMarket();
        if (!isOpen) state.SkipWithError("the market did not open");
        state.PauseTiming();
        market.reset();
        state.ResumeTiming();
    }
    MCloseFile::Stop();
}

void BM_OpenNewDay(benchmark::State& state) { OpenMarket(state, true); }
BENCHMARK(BM_OpenNewDay)->Unit(benchmark::kMillisecond)->Iterations(3);

void BM_Reload(benchmark::State& state) { OpenMarket(state, false); }
BENCHMARK(BM_Reload)->Unit(benchmark::kMillisecond)->Iterations(4);

}  // namespace
