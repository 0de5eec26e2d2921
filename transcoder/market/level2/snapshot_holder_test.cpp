#include "transcoder/market/level2/snapshot_holder.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "transcoder/market/test_day.h"
#include "transcoder/market/test_road.h"

namespace transcoder {
namespace {

// A market of one security at 09:20, before its first trade, and the holder of that security.
struct HeldMarket {
    HeldMarket(int market, int category, const char* code)
        : listing(MakeQuote(market, category, code, "一")),
          day(market, {listing}),
          holder(day.Host(), market, code) {
        EXPECT_TRUE(day.Open());
        day.Host().marketData = &day.Data();
        day.Data().state = MarketState::kTrading;
        day.Host().pushed.clear();
    }

    QuoteRecord Trade(uint32_t last, double volume) const {
        return MakeTrade(listing.market, listing.category, listing.Code(), last, volume);
    }
    bool Update(uint32_t last, double volume, uint32_t bid, uint32_t ask) {
        QuoteRecord quote = Trade(last, volume);
        quote.bids[0].price = bid;
        quote.asks[0].price = ask;
        return holder.Update(quote);
    }
    void BeginTrading() { day.Take(930); }
    L2SnapshotRecord Pushed() { return day.Host().pushed.back(); }

    const QuoteRecord listing;
    TradingDay day;
    CL2Snapshot holder;
};

TEST(L2Snapshot, GoesOnFromTheMarketsRecordOnceThatTradesAndLeavesItAlone) {
    HeldMarket market(kShanghai, 4, "019001");
    market.BeginTrading();
    market.day.Data().UpdateQuote(market.Trade(10100, 1000));
    QuoteRecord quote = market.Trade(10200, 1500);
    quote.asks[9] = {10300, 70};

    market.day.Data().state = MarketState::kInitialising;
    EXPECT_FALSE(market.holder.Update(quote));
    market.day.Data().state = MarketState::kTrading;
    ASSERT_TRUE(market.holder.Update(quote));
    const L2SnapshotRecord stock = market.Pushed();
    EXPECT_EQ(stock.Code(), "019001");
    EXPECT_EQ(uint32_t{stock.low}, 10100u);
    EXPECT_EQ(uint32_t{stock.high}, 10200u);
    EXPECT_EQ(double{stock.curVolume}, 500);
    EXPECT_EQ(double{stock.asks[9].volume}, 7);
    EXPECT_EQ(stock.newTrade, 0);
    EXPECT_EQ(double{market.day.Data().GetDay()->Snapshot(0).volume}, 1000);

    // A second snapshot, in which the open must not become the previous close.
    quote.asks[9].volume = 80;
    ASSERT_TRUE(market.holder.Update(quote));
    EXPECT_EQ(uint32_t{market.Pushed().prevClose}, 10000u);
    EXPECT_EQ(double{market.Pushed().asks[9].volume}, 8);
    EXPECT_EQ(double{market.Pushed().buyVolume}, double{stock.buyVolume});
}

TEST(L2Snapshot, PushesWhatTheMarketHasAlreadyUnlessALoginAskedForIt) {
    HeldMarket market(kShenzhen, 1, "000001");
    market.day.Host().state.g_nSourceLevel[kShenzhen] = kLevel2;
    market.BeginTrading();
    const QuoteRecord quote = market.Trade(10100, 1000);
    market.day.Data().UpdateQuote(quote);
    market.day.Host().pushed.clear();
    EXPECT_TRUE(market.holder.Update(quote, true));
    EXPECT_EQ(market.day.Host().pushed.size(), 0u);
    market.holder.Reset();
    EXPECT_TRUE(market.holder.Update(quote));
    EXPECT_EQ(market.day.Host().pushed.size(), 1u);
}

TEST(L2Snapshot, WhatIsRefusedIsNeitherPushedNorKept) {
    HeldMarket market(kShanghai, 1, "600000");
    market.BeginTrading();
    ASSERT_TRUE(market.Update(10100, 1000, 0, 0));
    EXPECT_FALSE(market.Update(10900, 999, 0, 0));
    EXPECT_FALSE(market.Update(0, 2000, 0, 0));
    EXPECT_EQ(market.day.Host().pushed.size(), 1u);
    ASSERT_TRUE(market.Update(10100, 1200, 0, 0));
    EXPECT_EQ(uint32_t{market.Pushed().high}, 10100u);
    EXPECT_EQ(double{market.Pushed().curVolume}, 200);

    market.day.Host().marketData = nullptr;
    EXPECT_FALSE(market.Update(10100, 1300, 0, 0));
    market.day.Host().marketData = &market.day.Data();
    EXPECT_FALSE(CL2Snapshot(market.day.Host(), kShanghai, "600001").Update(market.Trade(10100, 1300)));
}

TEST(L2Snapshot, TheBookBeforeATradeTellsItsSide) {
    HeldMarket market(kShenzhen, 1, "000001");
    market.BeginTrading();
    // 100 shares each, and the book that they leave.
    const struct {
        uint32_t last, bid, ask;
        double bought;
    } trades[] = {
        {11, 10, 11, 100},  // The first one has only its own.
        {10, 20, 22, 150},  // The middle of 10 and 11 is 10.
        {20, 18, 19, 150},
        {19, 30, 31, 250},
    };
    double volume = 0;
    for (const auto& [last, bid, ask, bought] : trades) {
        ASSERT_TRUE(market.Update(last, volume += 100, bid, ask));
        EXPECT_EQ(double{market.Pushed().buyVolume}, bought) << volume;
        EXPECT_EQ(double{market.Pushed().sellVolume}, volume - bought) << volume;
    }
}

TEST(L2Snapshot, TheOpeningCallIsOnlyABook) {
    HeldMarket market(kShenzhen, 1, "000001");
    ASSERT_TRUE(market.Update(10100, 1000, 10100, 10100));
    const L2SnapshotRecord call = market.Pushed();
    EXPECT_EQ(uint32_t{call.asks[0].price}, 10100u);
    EXPECT_EQ(call.last + call.volume + call.buyVolume + call.sellVolume, 0);

    market.BeginTrading();
    ASSERT_TRUE(market.Update(10100, 1000, 10100, 10100));
    EXPECT_EQ(double{market.Pushed().volume}, 1000);
}

TEST(L2Snapshot, QuotesAreBroughtToTheUnitOfTheirSecurity) {
    HeldMarket market(kShenzhen, 11, "160105");
    market.day.Data().GetDay()->ChangeSnapshot(0, [](L2SnapshotRecord& stock) { stock.priceUnit = 10000; });
    ASSERT_TRUE(market.holder.Update(market.Trade(1234, 100)));
    EXPECT_EQ(uint32_t{market.Pushed().last}, 12340u);
}

TEST(L2Snapshot, ASecondDayBeginsWithItsOwnRecord) {
    HeldMarket market(kShenzhen, 1, "000002");
    ASSERT_TRUE(market.holder.Update(market.Trade(10900, 9000)));
    market.day.Data().state = MarketState::kStandby;
    market.day.BeginNext({MakeQuote(kShenzhen, 1, "000001", "新"), market.listing});
    market.day.Data().CheckFullInit();
    EXPECT_FALSE(market.holder.Update(market.Trade(10900, 9000)));

    ASSERT_TRUE(market.day.OpenMarket());
    market.day.Data().state = MarketState::kTrading;
    ASSERT_TRUE(market.holder.Update(market.Trade(10100, 100)));
    EXPECT_EQ(market.Pushed().position, 1);
    EXPECT_EQ(uint32_t{market.Pushed().high}, 10100u);
}

// For the thread sanitizer too: all that the holder reads is replaced meanwhile.
TEST(L2Snapshot, RunsBesideTheMarketsThread) {
    HeldMarket market(kShenzhen, 11, "160105");
    CMarketData& data = market.day.Data();
    TestHost source;
    source.marketData = &data;
    std::atomic<int> updates = 0;
    std::jthread thread([&](std::stop_token stop) {
        CL2Snapshot holder(source, kShenzhen, "160105");
        for (int i = 0; !stop.stop_requested(); ++i) {
            if (i % 2 == 0) holder.Reset();
            if (!holder.Update(market.Trade(1234, 1e12))) continue;
            EXPECT_EQ(source.pushed.back().Code(), "160105");
            source.pushed.clear();
            ++updates;
        }
    });
    for (int day = 0; day < 3; ++day) {
        data.state = MarketState::kInitialising;
        market.day.BeginNext({market.listing});
        ASSERT_TRUE(market.day.OpenMarket());
        data.state = MarketState::kTrading;
        for (const int enough = updates + 100; updates < enough;) market.day.Trade(930);
    }
}

}  // namespace
}  // namespace transcoder
