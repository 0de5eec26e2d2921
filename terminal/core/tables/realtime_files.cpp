#include "terminal/core/tables/realtime_files.h"

namespace terminal {

std::optional<common::InfoFile> ReadInfoFile(const std::string& path) {
    const auto file = RecordFile::Open(path);
    if (!file || file->Length() != sizeof(common::InfoFile)) return {};
    return file->ReadRecord<common::InfoFile>(0);
}

common::RealtimeLayout LayoutOf(const QuoteTables& tables, int market) {
    const MarketDescriptor& descriptor = tables.Market(market);
    common::RealtimeLayout layout{.market = market,
                                  .indexCount = descriptor.indexCount,
                                  .stockCount = descriptor.stockCount,
                                  .trendCount = descriptor.trendCount,
                                  .ticksPerBlock = descriptor.ticksPerBlock};
    for (int i = 0; i < common::kCategoryCount; ++i)
        layout.categories[i] = {tables.Category(market, i).first, tables.Category(market, i).count};
    if (market == kFutures) layout.tickSize = sizeof(common::FuturesTickRecord);
    return layout;
}

}  // namespace terminal
