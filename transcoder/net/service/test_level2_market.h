// For tests: a market on the morning of a day, with a Level-2 source that does what the test says.
#pragma once

#include <algorithm>

#include "transcoder/market/level2/source.h"
#include "transcoder/market/level2/test_level2.h"
#include "transcoder/market/test_day.h"
#include "transcoder/net/service/queries.h"

namespace transcoder {

struct TestLevel2Market : Level2Source {
    // An index, a share, and one of the category with longer hours.
    explicit TestLevel2Market(int market)
        : day(market,
              {MakeQuote(market, 0, "000001", "index", 3000000), MakeQuote(market, 1, "600000", "share"),
               MakeQuote(market, common::kLongDayCategory, "204001", "repo")}),
          containers(day.Host(), pushes, market) {
        EXPECT_TRUE(day.Open());
        day.Host().marketData = &day.Data();
        containers.TakeCodes(std::vector{QuoteAt(0), QuoteAt(1), QuoteAt(2)});
        sources.level2[market] = this;
    }

    const CQuoteDriver& Quotes() const override { return const_cast<TradingDay&>(day).Driver(); }
    std::shared_ptr<const Level2Set> GetLevel2() const override { return containers.Get(); }
    int ScalePrice(int price, int) const override { return price * 10; }
    bool IsActive() const override { return isActive; }

    QuoteRecord QuoteAt(int index) const {
        QuoteRecord quote{};
        Quotes().GetStockByIndex(index, quote);
        return quote;
    }
    // Each has its number for a price.
    void AddTicks(int index, int count) {
        for (int i = 0; i < count; ++i) {
            const HeldTicks held = containers.Slot(index)->ticks.Held();
            containers.Slot(index)->ticks.AddTick({93000, -1, held.GetFirstSeq() + held.GetCount(), 100});
        }
    }

    bool isActive = true;
    TestPushes pushes;
    TradingDay day;
    Level2Containers containers;
    ServiceSources sources{day.Host(), {}};
};

}  // namespace transcoder
