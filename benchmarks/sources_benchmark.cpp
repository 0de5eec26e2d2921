// One look of a source at an exchange's file that has been replaced: read, parsed, and compared with the
// table. The argument is how many of a hundred securities have changed.
#include <benchmark/benchmark.h>

#include <random>

#include "transcoder/sources/client_mktdt.h"
#include "transcoder/sources/client_sjs.h"
#include "transcoder/sources/test_exchange.h"

namespace {

using namespace transcoder;

// Two files of the same securities are made in advance and take turns under one name, so that each
// timed look finds a replaced file with a known number of changes. MakeShare gives the figures for
// both formats, and its seed decides whether a security differs between the files. Before each
// replacement the source's changed stocks are taken out and counted, with the timer stopped.
constexpr int kToday = 20240305;

// Figures of all lengths, the same for the same seed.
MktdtRecord MakeShare(int code, int seed) {
    // Doubling the code keeps the seeds apart: 600000 uses 1200000 and 1200001, and 600001 goes on
    // with 1200002.
    std::mt19937 random(code * 2 + seed);
    const auto upTo = [&](int digits) {
        // The inner draw picks the length and the outer one the figure: upTo(4) lies between 1 and
        // 10,000.
        return 1.0 + random() % static_cast<int>(std::pow(10, 1 + random() % digits));
    };
    // Gives 1.01 to 101.00, so that even the fifth bid, 0.04 lower, stays above zero.
    const double last = 1 + upTo(4) / 100;
    MktdtRecord share = MakeMktdt(kMktdtShare, common::Format("%06d", code), "股票名称", last, last, upTo(8));
    for (int i = 0; i < 5; ++i) {
        share.bids[i] = {last - i * 0.01, upTo(6)};
        share.asks[i] = {last + i * 0.01, upTo(6)};
    }
    return share;
}

std::string MakeMktdtOfShares(int count, int changedPercent) {
    std::vector<MktdtRecord> shares;
    // The comparison gives the seed, 1 or 0. With 10 percent, the first ten of each hundred shares
    // get other figures, and a changedPercent of 0 gives the base file.
    for (int i = 0; i < count; ++i) shares.push_back(MakeShare(600000 + i, i % 100 < changedPercent));
    return MakeMktdtOf(kToday, 93000, shares);
}

std::string MakeSjshqOfShares(int count, int changedPercent) {
    std::vector<FieldLayout> fields = {
        {"HQZQDM", 'C', 0, 6}, {"HQZQJC", 'C', 0, 8}, {"HQCJSL", 'N', 0, 12}, {"HQCJJE", 'N', 0, 17}};
    for (const char* name : {"HQZRSP", "HQJRKP", "HQZGCJ", "HQZDCJ", "HQZJCJ", "HQSYL1", "HQSYL2", "HQCJBS"})
        fields.push_back({name, 'N', 0, 9});
    for (const char* side : {"B", "S"})
        for (int level = 1; level <= 5; ++level) {
            fields.push_back({common::Format("HQ%sJW%d", side, level), 'N', 0, 9});
            fields.push_back({common::Format("HQ%sSL%d", side, level), 'N', 0, 12});
        }

    const auto number = [](double value, int decimals) { return common::Format("%.*f", decimals, value); };
    // The first row is no security: it has the code 000000 and the date in the place of the name.
    std::vector<std::vector<std::string>> rows = {{"000000", std::to_string(kToday)}};
    for (int i = 0; i < count; ++i) {
        const MktdtRecord share = MakeShare(i + 1, i % 100 < changedPercent);
        std::vector<std::string> row = {std::string(share.code, 6), "股票名称", number(share.volume, 0),
                                        number(share.amount, 3)};
        // Fills the eight fields from HQZRSP to HQCJBS with the last price, after the four already
        // there. The levels follow in the order of the fields: bids before asks, and price before
        // volume.
        row.resize(12, number(share.last, 3));
        for (const MktdtLevel* side : {share.bids, share.asks})
            for (int level = 0; level < 5; ++level)
                row.insert(row.end(), {number(side[level].price, 3), number(side[level].volume, 0)});
        rows.push_back(row);
    }
    return MakeDbf(fields, rows);
}

template <class Source>
void LookAtTwoFilesInTurn(benchmark::State& state, const char* key, int count,
                          std::string (*make)(int, int)) {
    const platform::TestFolder folder;
    const platform::ManualClock clock({2024, 3, 5, 9, 30, 0});
    PutFile("zvdrv.ini", common::Format("[Path]\n%s=quotes\n", key));
    const int changedPercent = static_cast<int>(state.range(0));
    const std::string files[] = {make(count, 0), make(count, changedPercent)};
    TestHost host;
    Source source(host);
    int turn = 0;
    const auto replaceFile = [&] {
        QuoteRecord quote;
        int changed = 0;
        // Goes down from the last stock, each search starting one below the stock just found,
        // until the result is negative. This also empties the source's changes, so that the next
        // count holds those of one look.
        for (int i = count; (i = source.TakeChangedStock(i - 1, quote)) >= 0;) ++changed;
        // The first two calls are exempt, as no look or only the one that filled the table lies
        // behind them. From then on, 30,000 shares at 10 percent must give 3000 changes.
        if (turn > 1 && changed != count * changedPercent / 100) state.SkipWithError("changes were lost");
        PutFile("quotes", files[turn++ % 2]);
    };
    // The first looks make the table and the buffers.
    while (turn < 2) {
        replaceFile();
        source.LoadBaseQuotes();
    }
    for (auto _ : state) {
        state.PauseTiming();
        // The count and the writing of the file stay outside the measured time.
        replaceFile();
        state.ResumeTiming();
        source.LoadBaseQuotes();
    }
}

void BM_Mktdt30000(benchmark::State& state) {
    LookAtTwoFilesInTurn<CClientMktdt>(state, "MKTDT", 30000, MakeMktdtOfShares);
}
BENCHMARK(BM_Mktdt30000)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond);

void BM_Sjshq5000(benchmark::State& state) {
    LookAtTwoFilesInTurn<CClientSjs>(state, "SJSHQ", 5000, MakeSjshqOfShares);
}
BENCHMARK(BM_Sjshq5000)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond);

}  // namespace
