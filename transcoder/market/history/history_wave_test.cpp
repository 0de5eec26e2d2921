#include "transcoder/market/history/history_wave.h"

#include <gmock/gmock.h>

#include "transcoder/market/history/test_close.h"

namespace transcoder {
namespace {

TEST(HistoryWave, IsTheVolatilityOfThe30DaysBeforeTheLast) {
    const auto closes = [](int count, auto closeOf) {
        std::vector<uint32_t> all;
        for (int i = 0; i < count; ++i) all.push_back(closeOf(i));
        return all;
    };
    const std::pair<std::vector<uint32_t>, int> cases[] = {
        // ln 1.1 x the root of 30 x 250 / 29.
        {closes(32, [](int i) { return i % 2 == 0 ? 10000 : 11000; }), 1532748},
        {closes(40, [](int i) { return i < 8 || i == 39 ? 1 : 10000; }), 0},
        {closes(32, [](int i) { return 1u << i; }), 0},
        {closes(31, [](int) { return 10000; }), -1},
        {closes(32, [](int i) { return i == 9 ? 0 : 10000; }), -1},
        // With the bonus below.
        {closes(32, [](int i) { return i < 14 ? 20000 : 10000; }), 0},
    };
    std::vector<QuoteRecord> stocks;
    for (size_t i = 0; i < std::size(cases); ++i)
        stocks.push_back(MakeQuote(kHongKong, 1, "0000" + std::to_string(i), ""));
    TestClose market(kHongKong, stocks);
    for (size_t i = 0; i < std::size(cases); ++i)
        WriteRecords("sysdata\\history\\Hkse\\day\\0000" + std::to_string(i) + ".day",
                     MakeDays(cases[i].first));
    common::WeightRecord bonus{};
    bonus.date = common::PackDateTime(20240115, 0);
    bonus.bonusShares = 100000;
    WriteRecords("sysdata\\history\\Hkse\\weight\\00005.WGT", std::vector{bonus});

    ASSERT_TRUE(WriteHistoryWave(market.Close()));
    const auto records = ReadRecords<common::HisStatRecord>("sysdata\\history\\Hkse\\hisstat.hk", 8);
    ASSERT_EQ(records.size(), std::size(cases));
    for (size_t i = 0; i < records.size(); ++i) EXPECT_EQ(int{records[i].wave}, cases[i].second) << i;
}

}  // namespace
}  // namespace transcoder
