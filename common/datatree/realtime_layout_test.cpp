#include "common/datatree/realtime_layout.h"

#include <gtest/gtest.h>

namespace common {
namespace {

InfoFile InfoOf(int indexes, std::initializer_list<int> stockCounts) {
    InfoFile info{};
    info.SetIndexCount(indexes);
    info.categories[0].stockCount = static_cast<uint16_t>(indexes);
    int category = 1;
    int first = 0;
    for (const int count : stockCounts) {
        info.categories[category].stockCount = static_cast<uint16_t>(count);
        info.categories[category++].firstStock = static_cast<uint16_t>(first);
        first += count;
    }
    info.stockCount = static_cast<uint16_t>(first);
    info.trendCount = 241;
    info.ticksPerBlock = 100;
    return info;
}

TEST(RealtimeLayout, PlacesEveryRecordOfAShanghaiDay) {
    const InfoFile info = InfoOf(20, {800, 0, 0, 0, 0, 0, 100, 10, 100});
    const RealtimeLayout layout = RealtimeLayout::Of(kShanghai, info);
    EXPECT_EQ(layout.Count(), 1030);
    EXPECT_EQ(layout.TrendFileSize(), 3142640);
    EXPECT_EQ(layout.VolumeFileSize(), 3971680);
    EXPECT_EQ(layout.IndexBar(0, layout.BarCount()), 57600);
    EXPECT_EQ(layout.StockBar(0, layout.BarCount()), 2908800);

    EXPECT_EQ(layout.IndexTrend(2, 5), (2 * 241 + 5) * 34);
    // Stock 903 is the fourth one of category 8.
    EXPECT_EQ(layout.SeriesTrend(903, 7), 34 * 20 * 241 + (3 * 241 + 7) * 24);
    EXPECT_EQ(layout.StockTrend(4, 9), 241 * (34 * 20 + 24 * 10) + (9 * 1010 + 4) * 12);
    EXPECT_EQ(layout.StockVolume(4, 9), 16 * 20 * 241 + (9 * 1010 + 4) * 16);
    EXPECT_EQ(layout.FirstTickBlock(3), 3 * 2006);
    EXPECT_EQ(layout.TickOffset(2), 46);
    EXPECT_EQ(RealtimeLayout::BarOf(0), 0);
    EXPECT_EQ(RealtimeLayout::BarOf(1), 0);
    EXPECT_EQ(RealtimeLayout::BarOf(240), 239);

    RealtimeLayout arranged = layout;
    for (RealtimeLayout::Range& range : arranged.categories) range.first = 0;
    arranged.ArrangeCategories();
    for (size_t i = 0; i < 10; ++i) EXPECT_EQ(arranged.categories[i], layout.categories[i]) << i;
}

TEST(RealtimeLayout, IndexesBeyond255AreNotForHongKong) {
    const InfoFile info = InfoOf(300, {10});
    EXPECT_EQ(info.indexCountLow, 44);
    EXPECT_EQ(RealtimeLayout::Of(kShenzhen, info).indexCount, 300);
    EXPECT_EQ(RealtimeLayout::Of(kHongKong, info).indexCount, 44);
}

TEST(RealtimeLayout, HongKongHasNoSeriesOfStocks) {
    const RealtimeLayout layout = RealtimeLayout::Of(kHongKong, InfoOf(2, {5, 0, 0, 0, 0, 0, 0, 3}));
    EXPECT_EQ(layout.TrendFileSize(), 241 * (34 * 2 + 12 * 8));
}

}  // namespace
}  // namespace common
