// The terminal with 30,000 securities: its pages, the broadcast, and a pass in which nothing happens.
#include <benchmark/benchmark.h>

#include <random>

#include "platform/screen/broadcast_ring.h"
#include "platform/screen/test_screen.h"
#include "terminal/charts/chart/indicator_kinds.h"
#include "terminal/charts/chart/test_chart.h"
#include "terminal/core/base/test_root.h"
#include "terminal/core/draw/test_colours.h"
#include "terminal/core/key_loop.h"
#include "terminal/core/live/test_broadcast.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/tables/test_tables.h"
#include "terminal/screens.h"

namespace terminal {
namespace {

constexpr int kStocks = 30'000;
constexpr ScreenCode kQuotePageCode = 0x02020000;
constexpr ScreenCode kRealtimeCode = 0x03020100;
constexpr ScreenCode kRankingOverviewCode = 0x060B0000;

struct Bench {
    explicit Bench(int stocks = kStocks) {
        // As in a window, nobody reads it.
        screen.GetPicture() = {};
        if (!terminal.fonts.LoadFonts(SAMPLE_ROOT "/SYSCFG/FONT/", 7)) throw std::runtime_error("no fonts");
        terminal.settings.config = TestConfig();
        std::vector<MadeCategory> categories = {{"上证指数", {"000001 上证指数"}}, {"上证Ａ股"}};
        for (int i = 0; i < stocks; ++i)
            categories[1].securities.push_back(std::to_string(600000 + i) + " 样本银行");
        MakeMarket(terminal.tables, kShanghai, categories);
        terminal.configuration.bottomIndexes = {{"沪", {}}, {"沪", {}}};
        terminal.dispatcher.SetScreens(ListScreens(terminal));
    }

    // On the shares, all of which have traded.
    void Open(ScreenCode code) {
        std::mt19937 random;
        for (QuoteSlot& slot : terminal.tables.ChangeStocks(kShanghai)) {
            slot.open = slot.high = slot.low = slot.last = 9000 + random() % 2000;
            slot.volume = slot.curVolume = 123'456'700;
            slot.bids.fill({slot.last - 10, 1234});
            slot.asks.fill({slot.last + 10, 1234});
        }
        GoToScreen(terminal, code);
        terminal.context.list = kFirstCategoryList;
        terminal.context.stock = {kShanghai, 1, 0};
        terminal.context.move = Entry::kDirect;
        if (!terminal.context.IsMenu()) Pass(kNoKey);
    }

    void Pass(Key key) {
        terminal.context.key = key;
        terminal.dispatcher.RunPage();
    }

    const TestRoot root;
    platform::TestScreen screen;
    Terminal terminal{screen};
};

void TurnPageOfQuotes(benchmark::State& state) {
    Bench bench;
    bench.Open(kQuotePageCode);
    for (auto _ : state) bench.Pass(platform::kPageDown);
}
BENCHMARK(TurnPageOfQuotes)->Unit(benchmark::kMillisecond);

// With the page's redraw; every second key gives the list its own order back.
void SortAllQuotesAndBack(benchmark::State& state) {
    Bench bench;
    bench.Open(kQuotePageCode);
    for (auto _ : state) {
        bench.Pass(platform::kPlus);
        bench.Pass(platform::kPlus);
    }
}
BENCHMARK(SortAllQuotesAndBack)->Unit(benchmark::kMillisecond);

// The overview of the rankings with 5,000 shares: six figures of each, six orders and nine panels. The next
// category is the only one again.
void RankOverview(benchmark::State& state) {
    constexpr int kShares = 5000;
    Bench bench(kShares);
    PutFile(BuildMarketFilePath(kShanghai, MarketFile::kTrend), "");
    bench.terminal.tables.SetTrendIndex(kShanghai, 1, 120);
    bench.Open(kRankingOverviewCode);
    for (auto _ : state) bench.Pass(platform::kTab);
}
BENCHMARK(RankOverview)->Unit(benchmark::kMillisecond);

// At the end of a day with 4,000 trades.
void DrawTradeOnRealtimeScreen(benchmark::State& state) {
    constexpr int kTrades = 4000;
    Bench bench;
    QuoteTables& tables = bench.terminal.tables;
    PutFile(BuildMarketFilePath(kShanghai, MarketFile::kTicks), "");
    bench.Open(kRealtimeCode);
    const StockRef stock = bench.terminal.context.stock;
    const auto trade = [&](int number) {
        const int minute = std::min(number, kTrades) * 240 / kTrades;
        tables.SetTrendIndex(stock.market, stock.category, minute);
        tables.ChangeQuote(stock)->last = 9900 + number * 7919 % 200;
        tables.ChangeQuote(stock)->volume += 100;
        tables.ChangeQuote(stock)->changed |= kAllChanged;
        bench.terminal.trades.NoteQuote(stock, static_cast<int16_t>(minute));
        bench.Pass(kNoKey);
    };
    int number = 0;
    while (number < kTrades) trade(++number);
    for (auto _ : state) trade(++number);
}
BENCHMARK(DrawTradeOnRealtimeScreen)->Unit(benchmark::kMillisecond);

// A chart of 2,500 bars with each indicator in turn: from a trade to the finished picture.
struct ChartBench : Bench {
    explicit ChartBench(BarPeriod period) {
        common::UserConfig& config = terminal.settings.config;
        config.parameters = SampleConfig().parameters;
        config.maxBars = 2500;
        choice.period = period;
        Open(kTopMenuCode);
        const std::vector<common::DayLineRecord> days = MadeDays(kDaysOfThirtyYears);
        for (const StockRef stock : {kShanghaiIndex, kBank}) {
            PutLine(kShanghai, terminal.tables.QuoteOf(stock).code, HistoryFile::kDays, days);
            PutLine(kShanghai, terminal.tables.QuoteOf(stock).code, HistoryFile::kMinutes, MadeMinutes(days));
        }
    }

    static std::vector<common::DayLineRecord> MadeMinutes(const std::vector<common::DayLineRecord>& days) {
        constexpr int kRecordsOfDay = 48;
        constexpr int kDays = 800;
        std::vector<common::DayLineRecord> minutes;
        for (int i = 0; i < kDays * kRecordsOfDay; ++i) {
            common::DayLineRecord& record = minutes.emplace_back(days[i % days.size()]);
            const int minute = i % kRecordsOfDay * 5 + 5;
            record.key = static_cast<int32_t>(
                common::PackDateTime(days[days.size() - kDays + i / kRecordsOfDay].key,
                                     common::MinutesToHhmm(minute + (minute <= 120 ? 570 : 660))));
        }
        return minutes;
    }

    void Trade() {
        QuoteTables& tables = terminal.tables;
        tables.SetTrendIndex(kShanghai, kBank.category, 100);
        tables.ChangeQuote(kBank)->volume += 100;
        tables.ChangeQuote(kBank)->changed |= kAllChanged;
        chart.Draw(Due::kChanges, kBank, choice);
        tables.EndPass();
    }

    static constexpr int kDaysOfThirtyYears = 7500;
    Chart chart{terminal};
    ChartChoice choice;
};

void DrawTradeOnChart(benchmark::State& state, BarPeriod period) {
    ChartBench bench(period);
    double slowest = 0;
    for (auto _ : state) {
        for (int indicator = 1; indicator <= kIndicatorCount; ++indicator) {
            bench.choice.indicator = indicator;
            const auto start = std::chrono::steady_clock::now();
            bench.Trade();
            const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
            slowest = std::max(slowest, taken.count());
        }
    }
    state.counters["slowest_ms"] = slowest;
    if (bench.chart.ShownPrices().highest == 0) state.SkipWithError("no bars");
}
BENCHMARK_CAPTURE(DrawTradeOnChart, days, BarPeriod::kDay)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawTradeOnChart, hours, BarPeriod::kSixtyMinutes)->Unit(benchmark::kMillisecond);

// The next security's chart, with 5,000 files in each folder of the history but none of events.
void TurnPageOfCharts(benchmark::State& state) {
    constexpr int kFiles = 5000;
    ChartBench bench(BarPeriod::kDay);
    const std::vector<common::DayLineRecord> days = MadeDays(bench.kDaysOfThirtyYears);
    for (int i = 0; i < kFiles; ++i) {
        const std::string& code = bench.terminal.tables.Stocks(kShanghai)[i].code;
        if (i < 100) PutLine(kShanghai, code, HistoryFile::kDays, days);
        PutLine(kShanghai, std::to_string(100'000 + i), HistoryFile::kDays, {});
        PutWeights(kShanghai, std::to_string(100'000 + i), {});
    }
    int number = 0;
    for (auto _ : state) {
        bench.chart.Draw(Due::kAll, {kShanghai, 1, ++number % 100}, bench.choice);
        bench.terminal.tables.EndPass();
    }
}
BENCHMARK(TurnPageOfCharts)->Unit(benchmark::kMillisecond);

// Each record is a trade, of securities all over the table, with as many price alarms as a user can set. None
// is reached.
void Apply2000Records(benchmark::State& state) {
    Bench bench;
    for (size_t i = 0; i < AlarmTable::kMostConditions; ++i) {
        common::AlarmCondition alarm{"", "", 20000, 5000, 1'000'000'000, 1'000'000'000, 0, kShanghai, {}};
        SetText(alarm.code, std::to_string(600000 + i * kStocks / AlarmTable::kMostConditions));
        bench.terminal.alarms.Put(alarm);
    }
    Receiver& receiver = bench.terminal.receiver;
    std::mt19937 random;
    uint32_t volume = 0;
    for (auto _ : state) {
        state.PauseTiming();
        for (int i = 0; i < 500; ++i) {
            common::BroadcastBlock block;
            for (auto& record : block) {
                const int stock = static_cast<int>(random() % kStocks);
                record =
                    MakeQuote(kShanghai, 1, stock, std::to_string(600000 + stock), MakeNow(10100, ++volume));
            }
            receiver.Ring().Put(Scrambled(block));
        }
        state.ResumeTiming();
        receiver.PollReceiver();
    }
    if (bench.terminal.recent.trades.Added() != volume) state.SkipWithError("records were dropped");
}
BENCHMARK(Apply2000Records)->Unit(benchmark::kMillisecond);

// The terminal makes 37 of them a second.
void IdlePass(benchmark::State& state, ScreenCode code) {
    Bench bench;
    KeyLoop loop(bench.terminal);
    bench.Open(code);
    for (auto _ : state) benchmark::DoNotOptimize(loop.Pass(kNoKey));
}
BENCHMARK_CAPTURE(IdlePass, menu, kTopMenuCode)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(IdlePass, quotes, kQuotePageCode)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(IdlePass, realtime, kRealtimeCode)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace terminal
