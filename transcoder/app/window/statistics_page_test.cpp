/*
 * Checks the statistics page by putting counters straight into a test engine and reading back the
 * controls' texts after Refresh. The fixture supplies engine and page, and the page changes
 * nothing until Refresh is called again. BytesText needs no page and is tested alone.
 */
#include "transcoder/app/window/statistics_page.h"

#include "transcoder/app/window/test_page.h"

namespace transcoder {
namespace {

using StatisticsPage = PageTest<CStatisticsPage>;

TEST_F(StatisticsPage, ShowsTextsCountersAndRates) {
    page.Refresh();
    // Nothing has been sent and no minute has passed, so both rates have no divisor and show
    // dashes, while a plain size shows its zero.
    EXPECT_THAT(Texts(page, {1009, 1010, 1012}), ElementsAre("----", "----", "0 Bytes"));

    test.engine->SetMarketStatus(0, "一");
    test.engine->SetMarketStatus(3, "四");
    TrafficStats& stats = test.engine->state.g_TrafficStats;
    stats.notices = 1;
    stats.infoRecords = 2;
    stats.packetsSent = 2'000'000'000;
    stats.packetErrors = 30'000'000;
    stats.minutes = 300;
    stats.fileWrites = 5;
    stats.fileWriteErrors = 6;
    page.Refresh();
    EXPECT_THAT(Texts(page, {1001, 1002, 1004}), ElementsAre("一", "", "四"));
    // 1009 is the share of errors, 30,000,000 / 2,000,000,000 = 1.50 percent, and 1010 the packets
    // per minute, 2,000,000,000 / 300 = 6666666.67.
    EXPECT_THAT(Texts(page, {1005, 1006, 1007, 1008, 1009, 1010, 1011, 1013}),
                ElementsAre("1", "2", "2000000000", "30000000", "1.50", "6666666.67", "5", "6"));
}

TEST(BytesText, TakesTheLargestUnit) {
    // A unit starts exactly at its power of 1024, and 1200 / 1024 gives 1.17. MB is the last unit,
    // so 5 * 1024 MB stays 5120.
    const std::pair<int64_t, const char*> cases[] = {{1023, "1023 Bytes"},
                                                     {1024, "1.00 KB"},
                                                     {1200, "1.17 KB"},
                                                     {1 << 20, "1.0000 MB"},
                                                     {5LL << 30, "5120.0000 MB"}};
    for (const auto& [bytes, text] : cases) EXPECT_EQ(BytesText(bytes), text);
}

}  // namespace
}  // namespace transcoder
