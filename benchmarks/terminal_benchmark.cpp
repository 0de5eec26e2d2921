// The terminal with 30,000 securities: a page of quotes, the broadcast, and a pass in which nothing happens.
#include <benchmark/benchmark.h>

#include <random>

#include "platform/screen/test_screen.h"
#include "terminal/core/base/test_root.h"
#include "terminal/core/draw/test_colours.h"
#include "terminal/core/key_loop.h"
#include "terminal/core/live/test_broadcast.h"
#include "terminal/core/tables/test_tables.h"

namespace terminal {
namespace {

constexpr int kStocks = 30'000;

struct Bench {
    Bench() {
        // As in a window, nobody reads it.
        screen.GetPicture() = {};
        if (!terminal.fonts.LoadFonts(SAMPLE_ROOT "/SYSCFG/FONT/", 7)) throw std::runtime_error("no fonts");
        terminal.settings.config = TestConfig();
        std::vector<MadeCategory> categories = {{"上证指数", {"000001 上证指数"}}, {"上证Ａ股"}};
        for (int i = 0; i < kStocks; ++i)
            categories[1].securities.push_back(std::to_string(600000 + i) + " 样本银行");
        MakeMarket(terminal.tables, kShanghai, categories);
        terminal.configuration.bottomIndexes = {{"沪", {}}, {"沪", {}}};
    }

    const TestRoot root;
    platform::TestScreen screen;
    Terminal terminal{screen};
};

// As full as the work area can be: 26 rows of a name and nine numbers.
void RedrawPageOfQuotes(benchmark::State& state) {
    Bench bench;
    Painter& paint = bench.terminal.paint;
    for (auto _ : state) {
        paint.ClearWorkArea();
        for (int row = 0; row < 26; ++row) {
            const StockRef stock(kShanghai, 1, row);
            const int y = 2 + 17 * row;
            paint.DrawStockName({2, y}, stock, Font::k16, Colour::kName);
            for (int x = 70; x < 500; x += 62)
                paint.DrawPrice({x, y}, Font::k16, 1234560 + row, 1234570, 1000, stock);
            paint.DrawPriceChange({510, y}, Font::k16, 1234560, 1000000, 1000, stock);
            paint.DrawCurrentVolume({576, y}, Font::k16, 123456700, stock);
            paint.Line({1, y + 16}, {638, y + 16}, Colour::kGrid);
        }
        benchmark::ClobberMemory();
    }
}
BENCHMARK(RedrawPageOfQuotes)->Unit(benchmark::kMillisecond);

// Each a trade, of securities all over the table.
void Apply2000Records(benchmark::State& state) {
    Bench bench;
    Receiver& receiver = bench.terminal.receiver;
    std::mt19937 random;
    uint32_t volume = 0;
    for (auto _ : state) {
        state.PauseTiming();
        for (int i = 0; i < 500; ++i) {
            common::BroadcastBlock block;
            for (auto& record : block)
                record = MakeQuote(kShanghai, 1, random() % kStocks, MakeNow(10100, ++volume));
            receiver.Ring().Put(Scrambled(block));
        }
        state.ResumeTiming();
        receiver.PollReceiver();
    }
    if (bench.terminal.recent.trades.Added() != volume) state.SkipWithError("records were dropped");
}
BENCHMARK(Apply2000Records)->Unit(benchmark::kMillisecond);

// The terminal makes 37 of them a second.
void IdlePass(benchmark::State& state) {
    Bench bench;
    KeyLoop loop(bench.terminal);
    for (auto _ : state) benchmark::DoNotOptimize(loop.Pass(kNoKey));
}
BENCHMARK(IdlePass)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace terminal
