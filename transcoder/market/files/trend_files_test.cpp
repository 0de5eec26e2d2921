#include "transcoder/market/files/trend_files.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "common/volume.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

using common::MinuteBar;
using common::PackVolume;
using common::RealtimeLayout;
using common::StockTrendRecord;
using common::TrendRecord;
using common::VolumeRecord;

constexpr int kIndex = 1;
constexpr int kStock = 2;
constexpr int kLongDayStock = 3;
constexpr int kSeriesStock = 4;
// Five minutes after the open.
constexpr uint16_t kMinute = 575;
constexpr int kTrend = 5;

// Two indexes and three stocks, whose files are made in a new folder.
class Market : public TestMarket {
public:
    explicit Market(int market)
        : TestMarket(market, {MakeQuote(market, 0, "000001", ""), MakeQuote(market, 0, "000002", ""),
                              MakeQuote(market, 1, "600000", ""), MakeQuote(market, 6, "688001", ""),
                              MakeQuote(market, market == kShanghai ? 8 : 13, "510050", "")}) {
        context.needsFullInit = true;
    }

    template <class Change>
    void Trade(int position, uint32_t price, Change change) {
        L2SnapshotRecord stock = context.day->Snapshot(position);
        stock.last = price;
        stock.newTrade = 1;
        change(stock);
        context.day->Store(position, stock);
    }
    void Trade(int position, uint32_t price) {
        Trade(position, price, [](L2SnapshotRecord&) {});
    }

    template <class Record>
    Record Read(RealtimeFile file, int64_t offset) {
        Record record{};
        EXPECT_TRUE(context.files.Read(file, offset, common::MutableRecordBytes(record)));
        return record;
    }
    std::string Content(RealtimeFile file) { return ReadWhole(context.files.PathOf(file)); }

    TrendFiles trendFiles{context};
};

std::vector<uint32_t> Prices(const MinuteBar& bar) { return {bar.open, bar.high, bar.low}; }

TEST(TrendFiles, ANewDayStartsWithZeros) {
    constexpr RealtimeFile kFiles[] = {RealtimeFile::kTrend, RealtimeFile::kVolume, RealtimeFile::kIndexBars,
                                       RealtimeFile::kStockBars};
    constexpr size_t kSizes[kMarketCount][4] = {{241 * (2 * 34 + 24 + 3 * 12), 241 * 5 * 16, 5760, 8640},
                                                {241 * (2 * 34 + 24 + 3 * 12), 241 * 5 * 16, 5760, 8640},
                                                {241 * (2 * 34 + 3 * 12), 0, 5760, 8640}};
    for (int market = 0; market < kMarketCount; ++market) {
        Market fixture(market);
        const RealtimeFiles& files = fixture.context.files;
        MFile::CreateDirTree(files.Folder());
        const std::string yesterday(100000, 'x');
        platform::ReplaceFile(files.PathOf(RealtimeFile::kTrend), yesterday);
        platform::ReplaceFile(files.PathOf(RealtimeFile::kStockBars), yesterday);
        ASSERT_TRUE(fixture.trendFiles.InitTrendData());
        for (int i = 0; i < 4; ++i)
            EXPECT_TRUE(fixture.Content(kFiles[i]) == std::string(kSizes[market][i], '\0')) << market << i;
        EXPECT_EQ(MFile::Exists(files.PathOf(RealtimeFile::kVolume)), market != kHongKong);
    }
}

TEST(TrendFiles, AnIndexIsWrittenAtEachChange) {
    Market market(kShanghai);
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    market.context.clock.SetMinute(kMinute);
    market.Trade(kIndex, 3000, [](L2SnapshotRecord& index) {
        index.volume = 5e9;
        index.amount = 7e10;
        index.buyVolume = 6e9;
        index.sellVolume = 123.9;
        index.totalBidVolume = 40;
        index.totalAskVolume = 50;
        index.index = {};
        index.index.members.rising = 11;
        index.index.members.falling = 12;
        index.index.members.averageChange = -13;
        index.index.members.riseStrength = 14;
        index.index.members.fallStrength = 15;
        index.index.members.advanceDeclineLine = -16;
    });
    market.trendFiles.UpdateTrend(kIndex);

    const auto record = market.Read<TrendRecord>(RealtimeFile::kTrend, (kIndex * 241 + kTrend) * 34);
    EXPECT_EQ(uint32_t{record.price}, 3000u);
    EXPECT_EQ(uint32_t{record.volume}, PackVolume(5e9));
    EXPECT_EQ(float{record.amount}, 7e10f);
    EXPECT_EQ(uint32_t{record.bidVolume}, 0xFFFFFFFF);
    EXPECT_EQ(uint32_t{record.askVolume}, 123u);
    const std::vector<int> figures = {record.rising,       record.falling,      record.averageChange,
                                      record.riseStrength, record.fallStrength, record.advanceDeclineLine};
    EXPECT_EQ(figures, (std::vector<int>{11, 12, -13, 14, 15, -16}));

    market.trendFiles.WriteMinute();
    const auto volumes = market.Read<VolumeRecord>(RealtimeFile::kVolume, (kIndex * 241 + kTrend) * 16);
    EXPECT_EQ(uint32_t{volumes.bidVolume}, PackVolume(6e9));
    EXPECT_EQ(uint32_t{volumes.totalAskVolume}, 50u);
}

TEST(TrendFiles, StocksAreWrittenOnceAMinuteButForThoseWithASeries) {
    Market market(kShenzhen);
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    market.context.clock.SetMinute(kMinute);
    for (const int position : {kStock, kSeriesStock}) {
        market.Trade(position, 1000 + position, [](L2SnapshotRecord& stock) {
            for (int level = 0; level < kLevelCount; ++level) stock.bids[level].volume = 100;
            stock.asks[9].volume = 7;
            stock.refValue = -2;
            stock.totalBidVolume = 5000;
        });
        market.trendFiles.UpdateTrend(position);
    }
    const int64_t series = 2 * 241 * 34;
    const int64_t row = series + 241 * 24 + kTrend * 3 * 12;
    const auto record = market.Read<TrendRecord>(RealtimeFile::kTrend, series + kTrend * 24);
    EXPECT_EQ(uint32_t{record.price}, 1004u);
    EXPECT_EQ(uint32_t{record.refValue}, 0xFFFFFFFE);
    EXPECT_EQ(uint32_t{market.Read<StockTrendRecord>(RealtimeFile::kTrend, row).price}, 0u);

    // An update without a trade leaves the sums of the book.
    market.Trade(kStock, 1010, [](L2SnapshotRecord& stock) {
        stock.newTrade = 0;
        stock.bids[0].volume = 0;
    });
    market.trendFiles.UpdateTrend(kStock);
    market.trendFiles.WriteMinute();
    const auto stock = market.Read<StockTrendRecord>(RealtimeFile::kTrend, row);
    EXPECT_EQ(uint32_t{stock.price}, 1010u);
    EXPECT_EQ(uint32_t{stock.bidVolume}, 1000u);
    EXPECT_EQ(uint32_t{stock.askVolume}, 7u);
    const auto volumes = market.Read<VolumeRecord>(RealtimeFile::kVolume, 2 * 241 * 16 + kTrend * 3 * 16);
    EXPECT_EQ(uint32_t{volumes.bidVolume}, 400u);
    EXPECT_EQ(uint32_t{volumes.askVolume}, 0u);
    EXPECT_EQ(uint32_t{volumes.totalBidVolume}, 5000u);

    TrendRecord kept;
    ASSERT_TRUE(market.context.day->CopyTrend(kStock, kTrend, kept));
    EXPECT_EQ(uint32_t{kept.price}, 1010u);
}

TEST(TrendFiles, ASeriesEndsBeforeTheRowsOfStocks) {
    Market market(kShanghai);
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    market.Trade(kStock, 100);
    market.trendFiles.UpdateTrend(kStock);
    market.trendFiles.WriteMinute();
    market.context.clock.SetMinute(900);
    market.Trade(kSeriesStock, 200);
    market.trendFiles.UpdateTrend(kSeriesStock);
    const int64_t rows = 241 * (2 * 34 + 24);
    EXPECT_EQ(uint32_t{market.Read<StockTrendRecord>(RealtimeFile::kTrend, rows - 24).price}, 200u);
    EXPECT_EQ(uint32_t{market.Read<StockTrendRecord>(RealtimeFile::kTrend, rows).price}, 100u);
}

TEST(TrendFiles, HongKongTakesOnlyPricesWithinTheDaysRange) {
    Market market(kHongKong);
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    struct Case {
        uint32_t last;
        uint32_t expected;
    };
    // The previous close stands in until there is a price.
    for (const auto& [last, expected] : {Case{90, 10000}, Case{100, 100}, Case{201, 100}, Case{200, 200}}) {
        market.Trade(kStock, last, [](L2SnapshotRecord& stock) {
            stock.low = 100;
            stock.high = 200;
        });
        market.trendFiles.UpdateTrend(kStock);
        EXPECT_EQ(uint32_t{market.context.day->trends[kStock].price}, expected) << last;
    }
}

TEST(TrendFiles, BarsSpanThePricesOfTheirMinute) {
    Market market(kShanghai);
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    const auto setOpen = [](uint32_t open) { return [open](L2SnapshotRecord& stock) { stock.open = open; }; };
    const auto trade = [&](uint16_t minute, uint32_t open, uint32_t price) {
        market.context.clock.SetMinute(minute);
        market.Trade(kIndex, price, setOpen(open));
        market.trendFiles.UpdateIndexBar(kIndex);
        market.Trade(kStock, price, setOpen(open));
        market.trendFiles.UpdateStockMinuteBar(kStock, market.context.clock.GetTrendIndex(), price);
    };
    // Until the first minute ends, the day's open can still change; an index then begins anew.
    trade(570, 50, 60);
    trade(571, 55, 53);
    market.trendFiles.WriteMinute();
    trade(572, 55, 70);
    trade(572, 55, 75);
    trade(572, 55, 65);
    market.trendFiles.WriteMinute();
    trade(900, 55, 80);
    market.trendFiles.WriteMinute();

    const auto index = [&](int bar) {
        return Prices(market.Read<MinuteBar>(RealtimeFile::kIndexBars, (bar * 2 + kIndex) * 12));
    };
    const auto stock = [&](int bar) {
        return Prices(market.Read<MinuteBar>(RealtimeFile::kStockBars, bar * 3 * 12));
    };
    using Bar = std::vector<uint32_t>;
    EXPECT_EQ(index(0), (Bar{55, 55, 53}));
    EXPECT_EQ(stock(0), (Bar{50, 60, 50}));
    for (const auto& bar : {index(1), stock(1)}) EXPECT_EQ(bar, (Bar{70, 75, 65}));
    for (const auto& bar : {index(239), stock(239)}) EXPECT_EQ(bar, (Bar{80, 80, 80}));
}

TEST(TrendFiles, GoesOnAfterARestart) {
    Market market(kShanghai);
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    market.context.clock.SetMinute(kMinute);
    for (const int position : {kIndex, kStock}) {
        market.Trade(position, 500, [](L2SnapshotRecord& stock) { stock.totalBidVolume = 80; });
        market.trendFiles.UpdateTrend(position);
    }
    market.trendFiles.UpdateIndexBar(kIndex);
    market.trendFiles.UpdateStockMinuteBar(kStock, kTrend, 500);
    market.trendFiles.WriteMinute();
    const std::string trends = market.Content(RealtimeFile::kTrend);
    const std::string stockBars = market.Content(RealtimeFile::kStockBars);

    market.Restart();
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    MarketDay& day = *market.context.day;
    EXPECT_EQ(Prices(day.indexBars[4 * 2 + kIndex]), std::vector<uint32_t>(3, 500));
    EXPECT_EQ(Prices(day.stockBars[4 * 3]), std::vector<uint32_t>(3, 500));
    for (const int position : {kIndex, kStock})
        EXPECT_EQ(uint32_t{day.volumes[position].totalBidVolume}, 80u) << position;
    EXPECT_EQ(uint32_t{day.trends[kStock].price}, 0u);
    EXPECT_TRUE(market.Content(RealtimeFile::kTrend) == trends);

    // What is missing comes back as zeros, the rest stays.
    market.Restart();
    MFile::Delete(market.context.files.PathOf(RealtimeFile::kVolume));
    platform::ReplaceFile(market.context.files.PathOf(RealtimeFile::kTrend), trends.substr(0, 20000));
    platform::ReplaceFile(market.context.files.PathOf(RealtimeFile::kStockBars), stockBars.substr(0, 200));
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    EXPECT_TRUE(market.Content(RealtimeFile::kVolume) == std::string(241 * 5 * 16, '\0'));
    EXPECT_TRUE(market.Content(RealtimeFile::kTrend) ==
                trends.substr(0, 20000) + std::string(trends.size() - 20000, '\0'));
    EXPECT_TRUE(market.Content(RealtimeFile::kStockBars) == stockBars);
}

TEST(TrendFiles, TheSeriesFollowTheDaysOwnLength) {
    Market market(kShanghai);
    market.context.HGDELAYDATE = 20240305;
    CategoryTable categories = MakeCategories(kShanghai);
    const std::vector<uint32_t> taken(3, 100);
    struct Case {
        uint16_t close;
        // Trend positions of the day and of stocks outside the long-day category.
        int count;
        int otherCount;
    };
    // The long day ends later than all others, or by mistake earlier.
    for (const auto& [close, count, otherCount] : {Case{930, 271, 241}, Case{840, 181, 181}}) {
        categories.kinds[common::kLongDayCategory].periods.periods[1].end = close;
        market.SetCategories(categories);
        market.context.day->layout.trendCount = market.context.clock.GetTrendCount();
        ASSERT_TRUE(market.trendFiles.InitTrendData());

        market.trendFiles.UpdateStockMinuteBar(kLongDayStock, count - 1, 100);
        market.trendFiles.UpdateStockMinuteBar(kStock, otherCount - 1, 100);
        market.trendFiles.UpdateStockMinuteBar(kLongDayStock, count, 200);
        for (const int late : {otherCount, 65531}) market.trendFiles.UpdateStockMinuteBar(kStock, late, 200);
        const auto& bars = market.context.day->stockBars;
        EXPECT_EQ(Prices(bars[(count - 2) * 3 + 1]), taken);
        EXPECT_EQ(Prices(bars[(otherCount - 2) * 3]), taken);
        EXPECT_TRUE(std::ranges::none_of(bars, [](const MinuteBar& bar) { return bar.high == 200; }));

        // What comes after the close goes to the last position, not to the next index.
        market.context.clock.SetMinute(930);
        market.Trade(0, 100);
        market.trendFiles.UpdateTrend(0);
        market.trendFiles.UpdateIndexBar(0);
        market.trendFiles.WriteMinute();
        const auto priceAt = [&](int trend) {
            return uint32_t{market.Read<TrendRecord>(RealtimeFile::kTrend, trend * 34).price};
        };
        EXPECT_EQ(priceAt(otherCount - 1), 100u);
        EXPECT_EQ(priceAt(count), 0u);
    }
}

TEST(TrendFiles, TheLastMinuteTakesTheClosingCallsResultWhileTheLongDayGoesOn) {
    Market market(kShanghai);
    market.context.HGDELAYDATE = 20240305;
    CategoryTable categories = MakeCategories(kShanghai);
    categories.kinds[common::kLongDayCategory].periods.periods[1].end = 930;
    market.SetCategories(categories);
    RealtimeLayout& layout = market.context.day->layout;
    layout.trendCount = 271;
    ASSERT_TRUE(market.trendFiles.InitTrendData());
    // The result comes in the minute behind the close.
    for (const auto& [minute, price] : {std::pair<uint16_t, uint32_t>(900, 100), {901, 200}}) {
        market.context.clock.SetMinute(minute);
        for (const int position : {0, kStock, kLongDayStock, kSeriesStock}) {
            market.Trade(position, price, [&](L2SnapshotRecord& stock) { stock.totalBidVolume = price; });
            market.trendFiles.UpdateTrend(position);
            const int trend = position == kLongDayStock ? minute - 660 : 240;
            market.trendFiles.UpdateStockMinuteBar(position, trend, price);
        }
        market.trendFiles.WriteMinute();
    }

    for (const auto& [position, last] :
         {std::pair(kStock, 200u), {kLongDayStock, 100u}, {kSeriesStock, 200u}}) {
        const int stock = position - 2;
        EXPECT_EQ(
            uint32_t{
                market.Read<StockTrendRecord>(RealtimeFile::kTrend, layout.StockTrend(stock, 240)).price},
            last);
        const int64_t volume = layout.StockVolume(stock, 240);
        EXPECT_EQ(uint32_t{market.Read<VolumeRecord>(RealtimeFile::kVolume, volume).totalBidVolume}, last);
        EXPECT_EQ(
            uint32_t{market.Read<MinuteBar>(RealtimeFile::kStockBars, layout.StockBar(stock, 239)).high},
            last);
        TrendRecord kept;
        ASSERT_TRUE(market.context.day->CopyTrend(position, 240, kept));
        EXPECT_EQ(uint32_t{kept.price}, last);
    }
    EXPECT_EQ(
        uint32_t{market.Read<VolumeRecord>(RealtimeFile::kVolume, layout.IndexVolume(0, 240)).totalBidVolume},
        200u);
    EXPECT_EQ(uint32_t{market.Read<StockTrendRecord>(RealtimeFile::kTrend, layout.StockTrend(1, 241)).price},
              200u);
}

TEST(TrendFiles, ARefusedMinuteFollowsLater) {
    constexpr RealtimeFile kFiles[] = {RealtimeFile::kTrend, RealtimeFile::kVolume, RealtimeFile::kStockBars};
    std::vector<std::string> contents[2];
    for (const bool isRefused : {false, true}) {
        Market market(kShanghai);
        ASSERT_TRUE(market.trendFiles.InitTrendData());
        // One that is never written again holds up no other.
        const std::string lost = market.context.files.PathOf(RealtimeFile::kIndexBars);
        if (isRefused && !Failed(MFile::Delete(lost))) MFile::CreateDirTree(lost);
        for (const uint16_t minute : {kMinute, uint16_t{kMinute + 1}, uint16_t{kMinute + 2}}) {
            const FileSizeLimit limit(isRefused && minute != kMinute + 1 ? 0 : RLIM_INFINITY);
            market.context.clock.SetMinute(minute);
            for (const int position : {kIndex, kStock, kSeriesStock}) {
                market.Trade(position, minute, [](L2SnapshotRecord& stock) { stock.totalBidVolume = 5000; });
                market.trendFiles.UpdateTrend(position);
            }
            market.trendFiles.UpdateStockMinuteBar(kStock, market.context.clock.GetTrendIndex(), minute);
            market.trendFiles.WriteMinute();
        }
        market.trendFiles.WriteOwed();
        for (const RealtimeFile file : kFiles) contents[isRefused].push_back(market.Content(file));
    }
    EXPECT_TRUE(contents[false] == contents[true]);
    EXPECT_FALSE(contents[false][0] == std::string(contents[false][0].size(), '\0'));
}

TEST(TrendFiles, AFileThatCantBeOpenedFailsAlone) {
    Market market(kShanghai);
    MFile::CreateDirTree(market.context.files.PathOf(RealtimeFile::kTrend));
    EXPECT_FALSE(market.trendFiles.InitTrendData());
    EXPECT_EQ(market.Content(RealtimeFile::kStockBars).size(), 8640u);
    market.trendFiles.UpdateTrend(kIndex);
    market.trendFiles.WriteMinute();
    EXPECT_EQ(market.host.state.g_TrafficStats.fileWriteErrors, 0);
}

TEST(TrendFiles, AFullDiskIsReportedOnceForEachFile) {
    Market market(kShanghai);
    {
        const FileSizeLimit limit(10000);
        EXPECT_TRUE(market.trendFiles.InitTrendData());
    }
    // Two of the files are larger than the limit.
    EXPECT_EQ(market.host.state.g_TrafficStats.fileWriteErrors, 2);

    market.Restart();
    EXPECT_TRUE(market.trendFiles.InitTrendData());
    EXPECT_EQ(market.Content(RealtimeFile::kTrend).size(), 241u * 128);
}

TEST(TrendFiles, AStopLeavesFilesOfFullLength) {
    Market market(kShanghai);
    platform::Thread thread;
    thread.Start("Stopped", [&market] {
        platform::Sleep(60000);
        market.trendFiles.InitTrendData();
    });
    thread.RequestStop();
    thread.WaitForEnd(platform::kForever);
    EXPECT_EQ(market.host.state.g_TrafficStats.fileWrites, 0);
    EXPECT_EQ(market.Content(RealtimeFile::kTrend).size(), 241u * 128);
}

}  // namespace
}  // namespace transcoder
