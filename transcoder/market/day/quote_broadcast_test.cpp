#include "transcoder/market/day/quote_broadcast.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

common::LanBroadcastRecord Broadcast(TestMarket& market, int position, int minute) {
    MarketDay& day = *market.context.day;
    market.context.clock.SetMinute(static_cast<uint16_t>(minute));
    L2SnapshotRecord stock = day.Snapshot(position);
    stock.last = 10100;
    stock.peRatio = 0x20001;
    stock.refValue = 0x30001;
    day.Store(position, stock);
    BroadcastQuote(market.context, position);
    return market.host.broadcast.back();
}

TEST(QuoteBroadcast, NamesTheSecurityByItsPlaceInTheCategory) {
    TestMarket market(
        kShanghai,
        {MakeQuote(kShanghai, 0, "000001", "上证指数"), MakeQuote(kShanghai, 0, "000002", "Ａ股指数"),
         MakeQuote(kShanghai, 1, "600000", "浦发银行"), MakeQuote(kShanghai, 8, "510050", "50ETF"),
         MakeQuote(kShanghai, 8, "510300", "300ETF")});
    struct Case {
        int position;
        uint8_t type;
        int place;
        std::string_view code;
        int refValueHigh;
    };
    for (const Case& c :
         {Case{1, 0x10, 1, "000002", 0}, {2, 0x11, 0, "600000", 0}, {4, 0x18, 1, "510300", 3}}) {
        const common::LanBroadcastRecord record = Broadcast(market, c.position, 571);
        common::LanQuote quote;
        std::memcpy(&quote, record.body, sizeof(quote));
        EXPECT_EQ(record.type, c.type) << c.code;
        EXPECT_EQ(int{record.time}, 1);
        EXPECT_EQ(int{quote.position}, c.place) << c.code;
        EXPECT_EQ(std::string_view(quote.code, 6), c.code);
        EXPECT_EQ(std::memcmp(quote.figures, &market.context.day->Now(c.position).prevClose, 108), 0);
        EXPECT_EQ(quote.refValueHigh, c.refValueHigh) << c.code;
        EXPECT_EQ(quote.peRatioHigh, 0) << c.code;
    }
}

TEST(QuoteBroadcast, ShenzhenFundsHaveTwoWideRatios) {
    TestMarket market(kShenzhen, {MakeQuote(kShenzhen, 13, "159001", "货币ETF")});
    const common::LanBroadcastRecord record = Broadcast(market, 0, 571);
    EXPECT_EQ(record.body[116], 3);
    EXPECT_EQ(record.body[117], 2);
}

TEST(QuoteBroadcast, CountsTheMinutesToTheOpenInHongKong) {
    struct Case {
        int market;
        int minute;
        uint16_t time;
    };
    for (const Case& c :
         {Case{kHongKong, 565, 65531}, {kHongKong, 570, 0}, {kHongKong, 572, 2}, {kShenzhen, 565, 0}}) {
        TestMarket market(c.market, {MakeQuote(c.market, 1, "00700", "腾讯控股")});
        EXPECT_EQ(int{Broadcast(market, 0, c.minute).time}, c.time) << c.market << " " << c.minute;
    }
}

}  // namespace
}  // namespace transcoder
