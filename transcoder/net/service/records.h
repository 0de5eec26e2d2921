// The records of replies and pushes, made from what markets and sources hold.
#pragma once

#include <optional>

#include "common/volume.h"
#include "common/wire/data_service.h"
#include "transcoder/market/day/categories.h"
#include "transcoder/market/level2/source.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

constexpr int kLevelsWhileNotReady = 5;

// An index has no levels.
common::Level2QuoteBlock MakeQuoteBlock(const L2SnapshotRecord& stock, const CategoryTable& kinds,
                                        int levels = kLevelCount);
common::OrderQueueSide MakeQueueSide(const QueueSide& queue);

// Without the market, which only pushes tell.
common::Level2QuoteRecord MakeQuoteRecord(const L2SnapshotRecord& stock, const CategoryTable& kinds,
                                          int levels = kLevelCount);
common::Level2QueueRecord MakeQueueRecord(std::string_view code, const OrderQueues& queues);

// The rows of Shanghai's rankings. An item whose security the source lacks leaves its slot empty; the row
// tells how many there are.
struct MissingItem {
    Side side;
    int key;
};
common::RankingBlocks<common::OrderRankingItem> MakeBlocks(const Level2Source& source,
                                                           const ReportRow<RankingItem>& row,
                                                           std::optional<MissingItem>* missing = nullptr);
common::RankingBlocks<common::CancelRankingItem> MakeBlocks(const Level2Source& source,
                                                            const ReportRow<CancelItem>& row,
                                                            std::optional<MissingItem>* missing = nullptr);
common::RankingBlocks<common::CumulativeCancelItem> MakeBlocks(const Level2Source& source,
                                                               const ReportRow<CancelSumItem>& row,
                                                               std::optional<MissingItem>* missing = nullptr);

}  // namespace transcoder
