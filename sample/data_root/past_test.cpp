// Through the terminal's readers, as its charts get it.
#include "sample/data_root/past.h"

#include "terminal/core/history/test_history.h"
#include "terminal/core/tables/side_files.h"

namespace sample {
namespace {

using terminal::BarPeriod;
using terminal::BarRecord;
using terminal::Bars;
using terminal::ExRightsMode;

// An index of two shares, the first of which has the ex-rights events.
class PastTest : public terminal::HistoryTest {
protected:
    static constexpr terminal::StockRef kFirst = terminal::kBank;
    static constexpr terminal::StockRef kSecond = terminal::kSample;

    // WritePast works from the working folder, so this steps up to the root two levels above it
    // and then back into PROGRAM/RUKD for the readers.
    PastTest() {
        // Has to stay above the 21 * 48 = 1008 five-minute bars that the tests count.
        config_.maxBars = 5000;
        std::filesystem::current_path("../..");
        WritePast(listing_, terminal::kTestDate);
        std::filesystem::current_path("PROGRAM/RUKD");
    }

    // Without today's.
    Bars Past(terminal::StockRef stock, BarPeriod period = BarPeriod::kDay,
              ExRightsMode mode = ExRightsMode::kMarked) {
        Bars bars = Build(stock, period, mode);
        // A day's bar holds a plain YYYYMMDD, a five-minute bar a packed date and time, so each
        // needs its own comparison.
        std::erase_if(bars, [&](const BarRecord& bar) {
            return (period == BarPeriod::kDay ? bar.date : common::PackedToDate(bar.date)) ==
                   terminal::kTestDate;
        });
        return bars;
    }

    // The index names its members by their places in this list, so the order matters. 600000 has
    // to be the first A share, since WritePast gives the events to that one.
    const Listing listing_ = {{kShanghai, Kind::kIndex, "000001", "", 3'000'000, 0, 0, {1, 2}},
                              {kShanghai, Kind::kAShare, "600000", "", 10'000, 3e8},
                              {kShanghai, Kind::kAShare, "600001", "", 20'000, 1e8, 1}};
};

TEST_F(PastTest, IsAYearOfDaysAndAMonthOfBarsUpToTheListingsCloses) {
    const std::pair<terminal::StockRef, int> kCloses[] = {
        {kIndex, 3'000'000}, {kFirst, 10'000}, {kSecond, 20'000}};
    for (const auto& [stock, close] : kCloses) {
        const Bars days = Past(stock);
        // The 365 days before the test date are 52 weeks and one more Monday, which makes 52 * 5 +
        // 1 = 261 weekdays.
        ASSERT_EQ(days.size(), 261u);
        EXPECT_EQ(days.front().date, 20230306);
        EXPECT_EQ(days.back().date, 20240304);
        EXPECT_EQ(days.back().close, close);
        for (const BarRecord& day : days) {
            const auto [low, high] = std::minmax({day.open, day.close});
            ASSERT_TRUE(0 < day.low && day.low <= low && high <= day.high && day.volume > 0 && day.amount > 0)
                << day.date;
        }

        const Bars bars = Past(stock, BarPeriod::kFiveMinutes);
        // Of the month's 31 days 21 are weekdays, each with 24 bars in the morning and 24 in the
        // afternoon.
        ASSERT_EQ(bars.size(), 21u * 48);
        // A bar is named by its last minute: the morning's last is 11:30, and the first after
        // lunch is 13:05.
        EXPECT_EQ(common::PackedToMonthDayTime(bars[23].date), 2051130);
        EXPECT_EQ(common::PackedToMonthDayTime(bars[24].date), 2051305);
        for (size_t i = 0; i < bars.size(); i += 48) {
            terminal::DayRecord day = bars[i];
            for (size_t next = i + 1; next < i + 48; ++next) day.Merge(bars[next]);
            // The bars cover the last 21 days, so i = 48 leads to the second of these. They all
            // lie after the last ex-rights event, which leaves their prices as in the bars.
            const BarRecord& written = days[days.size() - 21 + i / 48];
            ASSERT_EQ(common::PackedToDate(day.date), written.date);
            ASSERT_THAT(day, terminal::HasPrices(written.open, written.high, written.low, written.close));
            ASSERT_EQ(day.volume, written.volume);
            // Bars count hundreds of yuan and days count thousands; the rounding to thousands may
            // differ by 1.
            ASSERT_NEAR(day.amount / 10, written.amount, 1);
        }
    }
}

TEST_F(PastTest, TheNextDayKnowsItsLastFiveDays) {
    LoadPastVolumes(kShanghai, tables_);
    // The index is left out, because WritePast adds no record for it to CDPTBP.
    for (const terminal::StockRef stock : {kFirst, kSecond}) {
        const Bars days = Past(stock);
        const terminal::HistoryFigures& figures = tables_.Slot(stock).history;
        for (int back = 0; back < terminal::HistoryFigures::kDays; ++back) {
            // The figures run backwards: 0 is the last day before the test date.
            const BarRecord& day = days[days.size() - 1 - back];
            EXPECT_THAT(day, terminal::HasPrices(figures.opens[back], figures.highs[back], figures.lows[back],
                                                 figures.closes[back]));
            // Day lines count lots of 100 shares, while the figures count shares.
            EXPECT_EQ(common::UnpackVolume(figures.volumes[back]), 100.0 * day.volume);
        }
        const auto next = LookupCdptbpRecord(tables_, stock);
        EXPECT_TRUE(next && days.back().low <= next->record.pivot && next->record.pivot <= days.back().high);
    }
}

// Since the last ex-rights event.
TEST_F(PastTest, AnIndexFollowsItsMembers) {
    const Bars index = Past(kIndex);
    const Bars members[] = {Past(kFirst), Past(kSecond)};
    // The second event is at day 261 * 2 / 3 = 174, and the loop starts at 181. Earlier days of
    // the first share are written at prices from before the event, while the index was made from
    // the prices without it.
    for (size_t i = index.size() - 80; i < index.size(); ++i) {
        // The members are worth 10,000 * 3e8 + 20,000 * 1e8 = 5e12 at the end, where the index is
        // 3,000,000. One unit of price thus weighs 3,000,000 * 3e8 / 5e12 = 180 in the first and
        // 60 in the second.
        EXPECT_NEAR(index[i].close, 180 * members[0][i].close + 60 * members[1][i].close, 5);
        int rising = 0;
        int falling = 0;
        for (const Bars& member : members) {
            // An unchanged close counts in neither. The day's record keeps the counts of its last
            // stretch, which are against the previous day's close, as here.
            rising += member[i].close > member[i - 1].close;
            falling += member[i].close < member[i - 1].close;
        }
        EXPECT_EQ(std::pair(index[i].rising, index[i].falling), std::pair(rising, falling)) << index[i].date;
    }
}

TEST_F(PastTest, AShareHasFallenByTwoExRightsEvents) {
    const Bars raw = Past(kFirst);
    const Bars adjusted = Past(kFirst, BarPeriod::kDay, ExRightsMode::kForward);
    std::vector<uint32_t> shares;
    for (size_t i = 1; i < raw.size(); ++i) {
        const auto change = [&](const Bars& bars) { return 1.0 * bars[i].close / bars[i - 1].close; };
        EXPECT_NEAR(change(adjusted), 1, 0.1);
        // The events make 1.3 and 1.5 shares of one, so the raw close falls to about 0.77 and 0.67
        // of the one before. Ordinary days stay within the 0.1 checked above, and 0.85 separates
        // the two.
        EXPECT_EQ(change(raw) < 0.85, raw[i].gap != 0) << raw[i].date;
        if (raw[i].gap != 0) shares.push_back(raw[i].tradableShares);
    }
    // In units of 10,000 shares and from the earlier event on: 3e8 shares after the second make
    // 30,000, and 3e8 / 1.5 = 2e8 before it make 20,000.
    EXPECT_THAT(shares, testing::ElementsAre(20'000, 30'000));
    EXPECT_THAT(Past(kSecond), testing::Each(testing::Field(&BarRecord::gap, 0)));
}

}  // namespace
}  // namespace sample
