#include "common/datatree/trend_file.h"
#include "terminal/core/history/test_history.h"

namespace terminal {
namespace {

using enum BarPeriod;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr int32_t kYesterday = 20240304;
constexpr common::TradingPeriods kUsualDay{2, {{570, 690}, {780, 900}}};
constexpr common::TradingPeriods kLongDay{2, {{570, 690}, {780, 930}}};

// Whole days, whose closes rise by 1 from 10001.
std::vector<common::DayLineRecord> Minutes(const std::vector<int32_t>& dates, int length,
                                           const common::TradingPeriods& periods = kUsualDay) {
    std::vector<common::DayLineRecord> records;
    for (const int32_t date : dates) {
        for (int last = length; last < common::TrendCount(periods); last += length) {
            const int time = common::MinutesToHhmm(common::TrendIndexToMinute(last, periods));
            records.push_back(LineOn(common::PackDateTime(date, time), 10001 + records.size()));
        }
    }
    return records;
}

// DDHHMM
int32_t Time(const BarRecord& bar) { return common::PackedToMonthDayTime(bar.date) % 1'000'000; }

class MinuteBarsTest : public HistoryTest {
protected:
    void SetPosition(StockRef stock, int position) {
        tables_.SetTrendIndex(stock.market, stock.category, position);
    }
};

TEST_F(MinuteBarsTest, HoursAreMergedWithinEachDay) {
    const StockRef stock = MakeOnly(kShanghai, common::kLongDayCategory, [](CategoryRecord& category) {
        category.periods = kLongDay;
        category.trendCount = 271;
    });
    PutLine(kShanghai, "100000", HistoryFile::kMinutes, Minutes({20240301, kYesterday}, 5, kLongDay));
    SetPosition(stock, 270);
    const Bars bars = Build(stock, kSixtyMinutes);
    ASSERT_THAT(Column(bars, Time), ElementsAre(11030, 11130, 11400, 11500, 11530, 41030, 41130, 41400, 41500,
                                                41530, 51030, 51130, 51400, 51500, 51530));
    EXPECT_THAT(bars[0], HasPrices(10001, 10112, 9901, 10012));
    EXPECT_EQ(bars[0].volume, 1200);
    EXPECT_EQ(bars[4].amount, 600);
}

TEST_F(MinuteBarsTest, TheFileLeavesRoomForToday) {
    PutLine(kShanghai, "600000", HistoryFile::kMinutes,
            Minutes(Column(DaysBefore(60), [](const auto& day) { return +day.key; }), 5));
    SetPosition(kShare, 240);
    const Bars bars = Build(kShare, kFifteenMinutes);
    ASSERT_THAT(bars, SizeIs(499));
    EXPECT_EQ(Time(bars[0]) % 10000, 1430);
    EXPECT_EQ(bars[0].volume, 300);
    EXPECT_THAT(history_.BuildBarSeries({.stock = kShare, .period = kFifteenMinutes, .isReduced = true}),
                SizeIs(249));
}

TEST_F(MinuteBarsTest, TodayComesFromTheTradesAndTheQuote) {
    PutTickBlock(kShanghai, 0,
                 std::vector{MakeTick(0, 10100, 1000), MakeTick(2, 10400, 1500), MakeTick(5, 10200, 1700),
                             MakeTick(13, 9900, 2000), MakeTick(15, 9800, 2600), MakeTick(16, 9700, 2700)});
    SetPosition(kShare, 17);
    Trade(kShare, 9950, 3000, 30000);
    const Bars bars = Build(kShare, kFiveMinutes);
    EXPECT_THAT(Column(bars, Time), ElementsAre(50935, 50940, 50945, 50950));
    EXPECT_THAT(bars,
                ElementsAre(HasPrices(10100, 10400, 10100, 10200), HasPrices(10200, 10200, 10200, 10200),
                            HasPrices(9900, 10200, 9800, 9800), HasPrices(9700, 9950, 9700, 9950)));
    EXPECT_THAT(Column(bars, &BarRecord::volume), ElementsAre(17, 0, 9, 4));
    EXPECT_THAT(Column(bars, &BarRecord::amount), ElementsAre(170, 0, 90, 40));
}

TEST_F(MinuteBarsTest, BeforeTheOpenThereIsOneBar) {
    EXPECT_THAT(Build(kShare, kThirtyMinutes), ElementsAre(HasPrices(10000, 10000, 10000, 10000)));
    Trade(kShare, 10100, 500, 5050);
    EXPECT_THAT(Build(kShare, kThirtyMinutes), ElementsAre(HasPrices(10100, 10100, 10100, 10100)));
}

// The quotes are those of which the close makes a record of 100 lots and an amount of 100.
TEST_F(MinuteBarsTest, TodayHasTheUnitsOfTheFile) {
    const struct {
        int market, category, lot;
        double volume;
        float amount;
        double shown;
    } cases[] = {{kShanghai, 1, 100, 10000, 10000, 100},
                 {kShanghai, common::kBonds, 10, 1000, 10000, 100},
                 {kShanghai, 0, 100, 100, 100, 100},
                 {kHongKong, 1, 100, 10000, 10000, 10},
                 {kHongKong, 0, 100, 100, 100, 10}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.market << " " << c.category);
        const StockRef stock = MakeOnly(c.market, c.category, [&](auto& made) { made.tradingUnit = c.lot; });
        PutLine(c.market, "100000", HistoryFile::kMinutes, {Minutes({kYesterday}, 5).back()});
        Trade(stock, 10200, c.volume, c.amount);
        const Bars bars = Build(stock, kFiveMinutes);
        EXPECT_THAT(Column(bars, &BarRecord::volume), ElementsAre(100, 100));
        EXPECT_THAT(Column(bars, &BarRecord::amount), ElementsAre(c.shown, c.shown));
    }
}

TEST_F(MinuteBarsTest, ADayThatTheFileHoldsIsNotAddedAgain) {
    SetPosition(kShare, 240);
    PutLine(kShanghai, "600000", HistoryFile::kMinutes, Minutes({kYesterday, kTestDate}, 5));
    EXPECT_THAT(Build(kShare, kFiveMinutes), SizeIs(96));
    // A day that the file holds only in part isn't added either.
    auto records = Minutes({kYesterday, kTestDate}, 1);
    records.resize(360);
    PutLine(kShanghai, "600000", HistoryFile::kOneMinute, records);
    EXPECT_THAT(Build(kShare, kOneMinute), SizeIs(240));
}

TEST_F(MinuteBarsTest, SingleMinutesAreTheLastDayAndTodaysTrades) {
    const StockRef bond = MakeOnly(kShanghai, common::kBonds, [](auto& bonds) { bonds.tradingUnit = 10; });
    PutLine(kShanghai, "100000", HistoryFile::kOneMinute, Minutes({20240301, kYesterday}, 1));
    PutTickBlock(kShanghai, 0,
                 std::vector{MakeTick(0, 10100, 100), MakeTick(1, 10300, 150), MakeTick(1, 10200, 170),
                             MakeTick(3, 9900, 200), MakeTick(122, 9000, 900)});
    SetPosition(bond, 121);
    const Bars bars = Build(bond, kOneMinute);
    ASSERT_THAT(bars, SizeIs(240 + 121));
    EXPECT_EQ(Time(bars[0]), 40931);
    const Bars some = {bars[240], bars[241], bars[242], bars[359], bars[360]};
    EXPECT_THAT(Column(some, Time), ElementsAre(50931, 50932, 50933, 51130, 51301));
    EXPECT_THAT(some[0], HasPrices(10100, 10300, 10100, 10200));
    EXPECT_THAT(Column(some, &BarRecord::low), ElementsAre(10100, 10200, 9900, 9900, 9900));
    EXPECT_THAT(Column(some, &BarRecord::volume), ElementsAre(17, 0, 3, 0, 0));
    EXPECT_THAT(Column(some, &BarRecord::amount), ElementsAre(17, 0, 3, 0, 0));
}

TEST_F(MinuteBarsTest, AnIndexHasNoSingleMinutes) {
    PutLine(kShanghai, "000001", HistoryFile::kOneMinute, Minutes({kYesterday}, 1));
    EXPECT_THAT(Build(kIndex, kOneMinute), IsEmpty());
}

TEST_F(MinuteBarsTest, AFuturesMinutesNeedTheOpenInterestOfTheTrendFile) {
    const StockRef future = MakeOnly(kFutures, 1);
    PutTickBlock(kFutures, 0, std::vector<common::FuturesTickRecord>{{1, 10100, 7, 0, 0, 0, 500, {}}});
    SetPosition(future, 2);
    EXPECT_THAT(Build(future, kOneMinute), IsEmpty());

    common::TrendRecord second{};
    second.refValue = 510;
    PutRecord(BuildMarketFilePath(kFutures, MarketFile::kTrend), 2 * common::kFuturesTrendSize, second);
    const Bars bars = Build(future, kOneMinute);
    EXPECT_THAT(Column(bars, &BarRecord::openInterest), ElementsAre(500, 510));
    EXPECT_THAT(Column(bars, &BarRecord::volume), ElementsAre(7, 0));
}

}  // namespace
}  // namespace terminal
