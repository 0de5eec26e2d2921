#include "terminal/core/tables/past_days.h"

#include <gmock/gmock.h>

#include "common/datatree/trend_file.h"
#include "terminal/core/tables/test_data_tree.h"

namespace terminal {
namespace {

class PastDays : public ::testing::Test {
protected:
    PastDays() {
        MakeMainland(tables);
        for (BackupDates& dates : side.backupDates) dates = {20240304, 20240301};
    }

    // As the transcoder spells it.
    static std::string PathOf(int market, int date, const char* name) {
        return DataPath("realtime\\") + MarketDirectory(market) + std::to_string(date) + ".DAT\\" + name +
               common::ToLower(MarketExtension(market));
    }

    static void PutInfo(int market, int date, uint16_t trendCount) {
        common::InfoFile info{};
        info.trendCount = trendCount;
        PutRecord(PathOf(market, date, "rukinfo"), 0, info);
    }

    // On the second day back.
    static void PutQuote(int market, int position, std::string_view code) {
        common::NowRecord record{};
        SetText(record.code, code);
        record.prevClose = 9000;
        record.high = 9900;
        record.low = 8100;
        PutRecord(PathOf(market, 20240301, "ruknow"), position * 128, record);
    }

    static void PutPoint(int market, int offset) {
        PutRecord(PathOf(market, 20240301, "rukhis"), offset,
                  common::TrendRecord{1, 2, 3, 4, 5, {6}, 0, 8, 0, 0});
    }

    const TestRoot root;
    QuoteTables tables;
    SideData side;
};

TEST_F(PastDays, AreTheNewestTenBeforeTheTradingDate) {
    for (const int date : {19991231, kTestDate, kTestDate + 1}) PutInfo(kShanghai, date, 241);
    EXPECT_EQ(ListBackupDates(tables, kShanghai), BackupDates{});
    for (int date = 20240201; date <= 20240212; ++date) PutInfo(kShanghai, date, 271);
    const BackupDates dates = ListBackupDates(tables, kShanghai);
    EXPECT_EQ(dates.front(), 20240212);
    EXPECT_EQ(dates.back(), 20240203);
}

TEST_F(PastDays, OfHongKongNeedTodaysTrendPositions) {
    MakeMarket(tables, kHongKong, {{"指数"}});
    PutInfo(kHongKong, 20240304, 331);
    PutQuote(kHongKong, 0, "00005 ");
    PutInfo(kHongKong, 20240229, 241);
    EXPECT_EQ(ListBackupDates(tables, kHongKong), (BackupDates{0, 0, 20240229}));
}

TEST_F(PastDays, OfTheNewsAreListedWithoutShanghaiToo) {
    for (const char* name : {"20240301.txt", "20240304.IDX", "20240305.TXT", "QSXX.TXT"})
        PutFile(DataPath("NEWS\\") + name, "");
    tables = {};
    MakeMarket(tables, kShenzhen, {{"指数"}});
    EXPECT_EQ(ListNewsDates(tables), BackupDates{20240301});
}

TEST_F(PastDays, HaveASecurityWhereThatDayHadIt) {
    PutQuote(kShanghai, 0, "000300");
    PutQuote(kShanghai, 2, "600001");
    EXPECT_FALSE(ReadPastDayTrend(tables, side, kSample, 2));
    PutPoint(kShanghai, 34);
    PutPoint(kShanghai, (2 * 241 + 240) * 34);

    const PastDay day = ReadPastDayTrend(tables, side, kSample, 2).value();
    EXPECT_EQ(std::tie(day.position, day.prevClose, day.high, day.low), std::tuple(2, 9000, 9900, 8100));
    ASSERT_EQ(day.trend.size(), 241u);
    EXPECT_EQ(day.trend[240], (TrendRecord{1, 2, 3, 4, 5, 6}));
    EXPECT_EQ(ReadPastDayTrend(tables, side, {kShanghai, 0, 2}, 2).value().trend[1],
              (TrendRecord{1, 2, 3, 4, 5, 0, 6, 0, 0, 8}));

    for (const int dayNumber : {0, 1, 3, 11}) EXPECT_FALSE(ReadPastDayInfo(tables, side, kSample, dayNumber));
    for (const StockRef other : {StockRef(kShanghai, 1, 0), {kShanghai, 1, 9}, {7, 1, 0}})
        EXPECT_FALSE(ReadPastDayInfo(tables, side, other, 2));
}

TEST_F(PastDays, AreReadWithTheirOwnTrendPositions) {
    PutInfo(kShanghai, 20240301, 200);
    PutQuote(kShanghai, 2, "600001");
    PutPoint(kShanghai, 2 * 200 * 34);
    PutPoint(kShanghai, 3 * 200 * 34);
    Trend expected(241);
    expected[0] = {1, 2, 3, 4, 5, 6};
    EXPECT_EQ(ReadPastDayTrend(tables, side, kSample, 2).value().trend, expected);
}

TEST_F(PastDays, OfFuturesHaveShorterRecords) {
    MakeMarket(tables, kFutures, {{"期货", {"806001"}}});
    PutQuote(kFutures, 1, "806001");
    PutPoint(kFutures, (241 + 3) * 28);
    EXPECT_EQ(ReadPastDayTrend(tables, side, {kFutures, 0, 0}, 2).value().trend[3],
              (TrendRecord{1, 2, 3, 4, 5, 6}));
}

}  // namespace
}  // namespace terminal
