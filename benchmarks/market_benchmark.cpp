// A market's opening and its close, and its quotes on their way to the files, one security after the other as
// a source brings them. A changed quote should cost little more than the bare writes of the same bytes.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "platform/clock.h"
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

constexpr int kLargest = 30000;

// The source of the largest market, in a folder with its settings.
struct LargestSource {
    LargestSource() {
        for (int i = 0; i < kLargest; ++i)
            stocks.push_back(MakeTrade(kShenzhen, i < 500 ? 0 : 1, common::Format("%06d", i), 10000, 100));
        MCloseFile::Start();
        common::KindFile kinds{};
        kinds.categoryCounts[kShenzhen] = 2;
        for (common::KindRecord& kind : kinds.kinds[kShenzhen])
            kind.periods = {2, {{930, 1130}, {1300, 1500}}};
        platform::CreateFolder("cfg");
        platform::ReplaceFile("cfg\\rukkind.cfg", common::RecordText(kinds));
    }
    ~LargestSource() { MCloseFile::Stop(); }

    const platform::TestFolder folder;
    std::vector<QuoteRecord> stocks;
};

// With its pauses left out.
struct LargestMarket {
    LargestMarket(const LargestSource& source, const EngineSettings& settings = {})
        : host(settings), driver(host, source.stocks), data(host, kShenzhen) {
        host.baseDriver = &driver;
        host.state.stocksNeeded[kShenzhen] = kLargest;
        data.GetPacing().SkipPauses();
    }
    bool Open() {
        if (!data.LoadCategories()) return false;
        const bool isFull = data.CheckFullInit().value();
        return data.AllocSpace() && (!isFull || data.InitCodeTable()) && data.InitMarket();
    }

    TestHost host;
    TestDriver driver;
    CMarketData data;
};

// Made for a new day, or reloaded.
void OpenMarket(benchmark::State& state, bool isNewDay) {
    const LargestSource source;
    for (auto _ : state) {
        state.PauseTiming();
        auto market = std::make_unique<LargestMarket>(source);
        market->host.state.g_bForceFullInit[kShenzhen] = isNewDay;
        state.ResumeTiming();
        if (!market->Open()) state.SkipWithError("the market did not open");
        state.PauseTiming();
        market.reset();
        state.ResumeTiming();
    }
}

void BM_OpenNewDay(benchmark::State& state) { OpenMarket(state, true); }
BENCHMARK(BM_OpenNewDay)->Unit(benchmark::kMillisecond)->Iterations(3);

void BM_Reload(benchmark::State& state) { OpenMarket(state, false); }
BENCHMARK(BM_Reload)->Unit(benchmark::kMillisecond)->Iterations(4);

double UserSeconds() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return static_cast<double>(usage.ru_utime.tv_sec) + static_cast<double>(usage.ru_utime.tv_usec) / 1e6;
}

// With all its steps, after a day on which every security traded in each of the 241 minutes. What the program
// itself takes of the time is counted apart; the rest is the system's work on the files.
void BM_DayWork(benchmark::State& state) {
    const platform::ManualClock clock({2024, 3, 5, 9, 20, 0});
    LargestSource source;
    LargestMarket market(source, {.Keep1MinDays = 5, .EnableWriteHisWave = true});
    market.host.state.g_nSourceLevel[kShenzhen] = kLevel2;
    if (!market.Open()) return state.SkipWithError("the market did not open");
    for (uint16_t trend = 0; trend <= 240; ++trend) {
        for (QuoteRecord& quote : source.stocks) {
            quote.last = 10000 + trend % 7 * 10;
            quote.volume += 100;
            quote.amount += 1000;
            market.data.UpdateQuote(quote);
        }
        market.data.WriteMinute(common::TrendIndexToMinute(trend + 1, kTestPeriods));
        market.host.broadcast.clear();
        market.host.pushed.clear();
    }
    const double before = UserSeconds();
    for (auto _ : state) market.data.DoDayWork(true);
    state.counters["program_seconds"] = UserSeconds() - before;
    if (!market.data.HasTodayDayLine()) state.SkipWithError("a step failed");
}
BENCHMARK(BM_DayWork)->Unit(benchmark::kSecond)->Iterations(1)->UseRealTime();

}  // namespace
