#include "transcoder/market/day/custom_indexes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "transcoder/market/test_day.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pointee;

void WriteIndexes(std::string_view text) {
    platform::CreateFolder("cfg");
    platform::ReplaceFile("cfg\\hkidx.ini", text);
}

std::vector<QuoteRecord> Indexes(int count) {
    std::vector<QuoteRecord> stocks;
    for (int i = 0; i < count; ++i)
        stocks.push_back(MakeQuote(kHongKong, 0, common::Format("8%05d", i), "指数"));
    stocks.push_back(MakeQuote(kHongKong, 1, "00001", "长和"));
    stocks.push_back(MakeQuote(kHongKong, 1, "00002", "中电"));
    return stocks;
}

TEST(CustomIndexes, HoldWhatTheMarketKnows) {
    TestMarket market(kHongKong, Indexes(4));
    WriteIndexes(
        "[PUBINFO]\nCOUNT=4\n"
        "[INDEX1]\nCode=899999\nCOUNT=1\nSTOCK1=00001\n"
        "[INDEX2]\nCode=800000\nCOUNT=5\nSTOCK1=00002\nSTOCK2=77777\nSTOCK4=00001\nSTOCK5=00002\n"
        "[INDEX3]\nCode=800001\nCOUNT=0\nSTOCK1=00001\n"
        "[INDEX4]\nCode=800002\nCOUNT=1\nSTOCK1=77777\n"
        "[INDEX5]\nCode=800003\nCOUNT=1\nSTOCK1=00001\n");
    CCustomIndexTable table;
    table.Load(*market.context.day);
    EXPECT_THAT(table.MembersOf(0), Pointee(ElementsAre(4, 5)));
    EXPECT_EQ(table.MembersOf(1), nullptr);
    EXPECT_THAT(table.MembersOf(2), Pointee(IsEmpty()));
    EXPECT_EQ(table.MembersOf(3), nullptr);

    platform::DeleteFile("cfg\\hkidx.ini");
    table.Load(*market.context.day);
    EXPECT_EQ(table.MembersOf(0), nullptr);
}

TEST(CustomIndexes, AreAtMost64) {
    TestMarket market(kHongKong, Indexes(65));
    std::string text = "[PUBINFO]\nCOUNT=65\n";
    for (int i = 0; i < 65; ++i)
        text += common::Format("[INDEX%d]\nCode=8%05d\nCOUNT=1\nSTOCK1=00001\n", i + 1, i);
    WriteIndexes(text);
    CCustomIndexTable table;
    table.Load(*market.context.day);
    EXPECT_NE(table.MembersOf(63), nullptr);
    EXPECT_EQ(table.MembersOf(64), nullptr);
}

TEST(CustomIndexes, AreReadWhateverTheFileCounts) {
    TestMarket market(kHongKong, Indexes(1));
    WriteIndexes("[PUBINFO]\nCOUNT=2147483647\n[INDEX1]\nCode=800000\nCOUNT=2147483647\nSTOCK1=00001\n");
    CCustomIndexTable table;
    table.Load(*market.context.day);
    EXPECT_THAT(table.MembersOf(0), Pointee(ElementsAre(1)));
}

TEST(CustomIndexes, CountFromTheOpeningOnAndAfterARestart) {
    TradingDay day(kHongKong, Indexes(2));
    // Hong Kong's indexes stand in descending order: this is the second.
    WriteIndexes("[PUBINFO]\nCOUNT=1\n[INDEX1]\nCode=800000\nCOUNT=1\nSTOCK1=00001\n");
    for (const int minute : {930, 931}) {
        ASSERT_TRUE(day.Open());
        day.Trade(minute);
        const MarketDay& stocks = *day.Data().GetDay();
        EXPECT_EQ(double{stocks.Snapshot(1).volume}, stocks.Snapshot(2).volume / 100);
        EXPECT_GT(double{stocks.Snapshot(1).volume}, 0);
    }
}

}  // namespace
}  // namespace transcoder
