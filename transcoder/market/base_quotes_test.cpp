#include "transcoder/market/base_quotes.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_road.h"

namespace transcoder {
namespace {

TEST(BaseQuotes, WaitForTheFileThatTheyAreFrom) {
    enum Needs { kNever, kQuotes, kIndexQuotes };
    struct Case {
        int market;
        int category;
        int mark;
        uint16_t classCode;
        Needs needs;
    };
    TestHost host;
    TestDriver base(host, {});
    for (const Case& item : {Case{kShanghai, 0, 99, 0, kIndexQuotes},
                             {kShanghai, 1, 99, 0, kQuotes},
                             {kShanghai, 0, 1, 0, kQuotes},
                             {kShanghai, 1, 0, 0, kNever},
                             {kShanghai, 1, 131, kNoSecurity, kNever},
                             {kShenzhen, 1, 131, kNoSecurity, kQuotes},
                             {kShenzhen, 1, 111, kNoSecurity, kNever},
                             {kShenzhen, 0, 99, 0, kQuotes},
                             {kHongKong, 1, 1, 0, kNever}}) {
        QuoteRecord quote = MakeQuote(item.market, item.category, "000001", "");
        quote.changed = item.mark;
        quote.classCode = item.classCode;
        for (const Needs ready : {kQuotes, kIndexQuotes}) {
            base.readiness_.SetQuotes(ready == kQuotes ? kTestDate : 0);
            base.isIndexQuoteReady_ = ready == kIndexQuotes;
            EXPECT_EQ(IsBaseQuoteWanted(item.market, base, kTestDate, quote), ready == item.needs)
                << item.market << ' ' << item.mark;
        }
    }
}

TEST(BaseQuotes, FillInWhatTheSourceLacks) {
    const std::vector<QuoteRecord> stocks = {MakeTrade(kShanghai, 1, "600000", 10100, 100),
                                             MakeTrade(kShanghai, 1, "600001", 10200, 100)};
    TestRoad market(kShanghai, stocks);
    TestDriver base(market.host, stocks);
    TestDriver source(market.host, {stocks[0]});
    market.host.baseDriver = &base;
    market.host.quoteDriver = &source;
    ASSERT_EQ(source.CollectUnknownCodes(kShanghai), 1);
    const auto apply = [&](SourceLevel level) {
        market.host.state.g_nSourceLevel[kShanghai] = level;
        return ApplyBaseQuotes(market.context, market.road, market.writer.tickFile);
    };

    EXPECT_FALSE(apply(kExchangeFiles));
    base.readiness_.SetQuotes(0);
    EXPECT_FALSE(apply(kLevel2));
    base.readiness_.SetQuotes(kTestDate);
    EXPECT_TRUE(apply(kLevel2));
    EXPECT_FALSE(apply(kLevel2));
    EXPECT_EQ(uint32_t{market.Stock(0).last}, 0u);
    EXPECT_EQ(uint32_t{market.Stock(1).last}, 10200u);
    EXPECT_EQ(market.host.pushed.size(), 1u);

    base.Quote("600001", [](QuoteRecord& quote) { quote.last = 10300; });
    EXPECT_TRUE(apply(kLevel1));
    EXPECT_EQ(uint32_t{market.Stock(1).last}, 10300u);
    EXPECT_EQ(market.host.state.g_TrafficStats.infoRecords, 2);
    market.host.baseDriver = nullptr;
    EXPECT_FALSE(apply(kLevel1));
}

}  // namespace
}  // namespace transcoder
