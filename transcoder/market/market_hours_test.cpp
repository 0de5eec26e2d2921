#include "transcoder/market/market_hours.h"

#include "transcoder/market/reference/test_reference.h"
#include "transcoder/market/test_day.h"

namespace transcoder {
namespace {

TEST(MarketHours, ThoseThatCantBeGiveWayToTheUsualOnes) {
    const platform::TestFolder folder;
    const TestLogs logs;
    struct Case {
        int start;
        int end;
        int usedStart;
        int usedEnd;
    };
    for (auto [start, end, usedStart, usedEnd] : {Case{0, 2400, 0, 2400},
                                                  {2515, 1535, 915, 1535},
                                                  {-5, 1535, 915, 1535},
                                                  {9, 15, 915, 1515},
                                                  {920, 0, 920, 1515},
                                                  {920, 1560, 920, 1515},
                                                  {1535, 920, 915, 1515}}) {
        MendMarketHours(kShanghai, start, end);
        EXPECT_EQ(std::pair(start, end), std::pair(usedStart, usedEnd));
    }
    EXPECT_EQ(std::ranges::count(logs.Errors(), '\n'), 6);

    platform::ReplaceFile("l2mdx.ini", "[MARKET1]\nENDTIME=\n");
    EXPECT_EQ(ReadMarketSettings(kShenzhen).ENDTIME, 1515);
}

}  // namespace
}  // namespace transcoder
