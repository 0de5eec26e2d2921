// Two ways to the same bars: a terminal makes them of the day's files, and the close writes them.
#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "terminal/core/history/bar_history.h"
#include "terminal/core/tables/market_loader.h"
#include "transcoder/market/files/info_file.h"
#include "transcoder/market/history/lines.h"
#include "transcoder/market/history/test_close.h"

namespace sample {
namespace {

using common::kShanghai;
using transcoder::MakeQuote;

// A share and an exchange-traded fund, behind an index.
constexpr int kTradedPositions[] = {1, 2};

// Some minutes have no trade, and some trades no whole lot.
void TradeAllDay(transcoder::TestClose& market) {
    std::mt19937 random(7);
    const auto upTo = [&random](int limit) { return static_cast<int>(random() % limit); };
    double volume = 0;
    for (int minute = 0; minute < common::TrendCount(transcoder::kTestPeriods); ++minute) {
        for (int trades = upTo(5) - 2; trades > 0; --trades) {
            // So much more that the day's amount grows at any price.
            volume = std::floor(volume * 1.03) + 1 + upTo(1000);
            for (const int position : kTradedPositions)
                market.Trade(minute, position, 10000 + upTo(200), volume);
        }
    }
    market.context.files.Open(transcoder::RealtimeFile::kInfo,
                              transcoder::RealtimeFiles::Missing::kIsCreated);
    transcoder::WriteInfoFile(market.context);
}

template <class Bars>
std::vector<std::string> TextsOf(const Bars& bars) {
    std::vector<std::string> texts;
    for (const auto& bar : bars)
        texts.push_back(common::Format("%d %d %d %d %d", static_cast<int>(bar.open),
                                       static_cast<int>(bar.high), static_cast<int>(bar.low),
                                       static_cast<int>(bar.close), static_cast<int>(bar.volume)));
    return texts;
}

TEST(TodaysBars, AreThoseThatTheCloseWrites) {
    transcoder::TestClose market(kShanghai, {MakeQuote(kShanghai, 0, "000001", "指数"),
                                             MakeQuote(kShanghai, common::kAShares, "600000", "一"),
                                             MakeQuote(kShanghai, common::kShanghaiFunds, "510050", "二")});
    TradeAllDay(market);
    const transcoder::ClosedMarket closed = market.Close();
    std::vector<std::vector<std::string>> written, shown;
    {
        transcoder::MinuteSeries series(closed);
        for (const int position : kTradedPositions) {
            written.push_back(TextsOf(MakeFiveMinuteLine(closed, position, series)));
            written.push_back(TextsOf(MakeOneMinuteLine(closed, position, series)));
        }
    }

    std::filesystem::create_directories("SYSCFG/CFG");
    std::filesystem::create_directories("PROGRAM/RUKD");
    std::filesystem::current_path("PROGRAM/RUKD");
    terminal::Session session;
    terminal::QuoteTables tables;
    terminal::SideData side;
    ASSERT_TRUE(LoadAllMarkets(session, tables, side));
    terminal::TradeCache trades(session, tables);
    common::UserConfig config{};
    config.maxBars = 500;
    terminal::BarHistory history(tables, trades, config);
    for (const int position : kTradedPositions)
        for (const auto period : {terminal::BarPeriod::kFiveMinutes, terminal::BarPeriod::kOneMinute})
            shown.push_back(TextsOf(history.BuildBarSeries(
                {.stock = tables.StockAt(kShanghai, position - 1), .period = period})));
    EXPECT_EQ(shown, written);
}

}  // namespace
}  // namespace sample
