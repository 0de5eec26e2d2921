#include "transcoder/market/history/test_close.h"

namespace transcoder {
namespace {

TEST(ClosedMarket, LeavesOthersTheDiskForAsLongAsItWorks) {
    std::vector<QuoteRecord> stocks;
    for (int i = 0; i < 100; ++i)
        stocks.push_back(MakeQuote(kShenzhen, common::kAShares, common::Format("%06d", i + 1), ""));
    TestClose market(kShenzhen, stocks);
    market.context.pacing.SkipPauses(false);
    const ClosedMarket closed = market.Close();
    const auto millisWith = [&](int workMillis) {
        const uint64_t begun = platform::TickMillis();
        EXPECT_TRUE(closed.ForEach({.marker = 0, .over = Walk::kStocks}, [&](int) {
            platform::ManualClock::Pass(workMillis);
            return true;
        }));
        return platform::TickMillis() - begun;
    };
    EXPECT_EQ(millisWith(0), 0u);
    EXPECT_EQ(millisWith(1), 100u + 100);
    EXPECT_EQ(millisWith(10), 1000u + 1000);
}

}  // namespace
}  // namespace transcoder
