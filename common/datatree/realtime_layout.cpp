#include "common/datatree/realtime_layout.h"

#include <algorithm>

#include "common/datatree/trend_file.h"

namespace common {

RealtimeLayout RealtimeLayout::Of(int market, const InfoFile& info) {
    RealtimeLayout layout;
    layout.market = market;
    layout.indexCount = market == kHongKong ? info.indexCountLow : info.IndexCount();
    layout.stockCount = info.stockCount;
    layout.trendCount = info.trendCount;
    layout.ticksPerBlock = info.ticksPerBlock;
    for (size_t i = 0; i < layout.categories.size(); ++i)
        layout.categories[i] = {info.categories[i].firstStock, info.categories[i].stockCount};
    return layout;
}

void RealtimeLayout::ArrangeCategories() {
    categories[0].first = 0;
    int next = 0;
    for (size_t i = 1; i < categories.size(); ++i) {
        categories[i].first = next;
        next += categories[i].count;
    }
}

RealtimeLayout::Range RealtimeLayout::SeriesStocks() const {
    if (market == kShanghai) return categories[kShanghaiFunds];
    if (market == kShenzhen) return categories[kShenzhenFunds];
    return {};
}

bool RealtimeLayout::HasSeries(int stock) const {
    const Range series = SeriesStocks();
    return stock >= series.first && stock < series.first + series.count;
}

int64_t RealtimeLayout::IndexTrend(int index, int trend) const {
    return (int64_t{index} * trendCount + trend) * int64_t{sizeof(TrendRecord)};
}

int64_t RealtimeLayout::SeriesTrend(int stock, int trend) const {
    return IndexTrend(indexCount, 0) +
           (int64_t{stock - SeriesStocks().first} * trendCount + trend) * kSeriesTrendSize;
}

int64_t RealtimeLayout::StockTrend(int stock, int trend) const {
    const Range series = SeriesStocks();
    return SeriesTrend(series.first + series.count, 0) +
           (int64_t{trend} * stockCount + stock) * int64_t{sizeof(StockTrendRecord)};
}

int64_t RealtimeLayout::IndexVolume(int index, int trend) const {
    return (int64_t{index} * trendCount + trend) * int64_t{sizeof(VolumeRecord)};
}

int64_t RealtimeLayout::StockVolume(int stock, int trend) const {
    return IndexVolume(indexCount, 0) + (int64_t{trend} * stockCount + stock) * int64_t{sizeof(VolumeRecord)};
}

int64_t RealtimeLayout::IndexBar(int index, int bar) const {
    return (int64_t{bar} * indexCount + index) * int64_t{sizeof(MinuteBar)};
}

int64_t RealtimeLayout::StockBar(int stock, int bar) const {
    return (int64_t{bar} * stockCount + stock) * int64_t{sizeof(MinuteBar)};
}

int64_t RealtimeLayout::TickBlockSize() const { return TickOffset(0) + int64_t{ticksPerBlock} * tickSize; }

int64_t RealtimeLayout::TickOffset(int tick) {
    return int64_t{sizeof(TickBlockHead)} + int64_t{tick} * int64_t{sizeof(TickRecord)};
}

bool RealtimeLayout::MayFollow(int64_t block, int64_t next) const {
    return next > block && next >= FirstTickBlock(stockCount) && next % TickBlockSize() == 0;
}

int RealtimeLayout::ReadableTicks(int64_t block, int64_t fileLength) const {
    const int64_t room = (fileLength - block - TickOffset(0)) / tickSize;
    return static_cast<int>(std::clamp<int64_t>(room, 0, ticksPerBlock));
}

}  // namespace common
