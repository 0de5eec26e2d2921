// One pass of a market's thread over a source of 30,000 securities, without its pauses: from the source's
// table to the realtime files and the broadcast's socket.
#include <benchmark/benchmark.h>

#include "transcoder/app/engine/test_engine.h"

namespace {

using namespace transcoder;

constexpr int kIndexes = 500;
constexpr int kSecurities = 30000;

std::string CodeOf(int number) {
    return common::Format("%06d", number < kIndexes ? number : 600000 + number);
}

Factories LargestSource() {
    Factories factories = MadeFactories();
    factories[Source::kMktdt] = [](CDataEngine& engine) {
        std::vector<QuoteRecord> records;
        for (int i = 0; i < kSecurities; ++i)
            records.push_back(MakeQuote(kShanghai, i < kIndexes ? 0 : 1, CodeOf(i), "样本"));
        return std::make_unique<MadeSource>(engine, kShanghai, std::move(records));
    };
    return factories;
}

// The arguments: how many shares change between two passes, and whether each change is a trade or only the
// book's.
void BM_Pass(benchmark::State& state) {
    TestEngine test("", LargestSource());
    platform::CopyFile(SAMPLE_FOLDER "/cfg/network.ini", "cfg\\network.ini", true);
    test.Restart();
    test.Market(kShanghai).GetPacing().SkipPauses();
    MadeSource& source = test.Made(Source::kMktdt);
    for (int i = kIndexes; i < kSecurities; ++i) source.Trade(CodeOf(i), 10000);
    test.Open();
    test.Pass(kShanghai);

    const int before = test.engine->state.g_TrafficStats.infoRecords;
    int next = 0;
    for (auto _ : state) {
        state.PauseTiming();
        for (int i = 0; i < state.range(0); ++i) {
            next = (next + 7) % (kSecurities - kIndexes);
            if (state.range(1) != 0)
                source.Trade(CodeOf(kIndexes + next), 10000);
            else
                source.Quote(CodeOf(kIndexes + next),
                             [](QuoteRecord& quote) { quote.bids[0].volume += 100; });
        }
        state.ResumeTiming();
        test.Pass(kShanghai);
    }
    state.counters["applied"] = {static_cast<double>(test.engine->state.g_TrafficStats.infoRecords - before),
                                 benchmark::Counter::kAvgIterations};
}
BENCHMARK(BM_Pass)
    ->ArgNames({"changed", "trades"})
    ->Args({0, 0})
    ->Args({3000, 0})
    ->Args({3000, 1})
    ->Iterations(200)
    ->Unit(benchmark::kMillisecond);

}  // namespace
