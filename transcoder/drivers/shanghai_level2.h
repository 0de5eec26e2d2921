// Shanghai's Level-2 source that is a feed driver's library.
#pragma once

#include "transcoder/drivers/level2_adapter.h"

namespace transcoder {

// The item methods are public because the push tables, which lie outside the class, take their
// addresses.
class TqDrvShL2 final : public Level2Adapter {
public:
    TqDrvShL2(MarketHost& host, Level2Pushes& pushes);
    // Called here because a base's destructor runs when this class's part is already gone.
    ~TqDrvShL2() override { End(); }

    // The items of the driver's pushes.
    void ApplyIndexItem(const common::IndexRecord& record) { ApplyAndPush(record); }
    void ApplyAuctionItem(const common::AuctionRecord& record) { ApplyAndPush(record); }
    void AddTradeTick(const common::ShTickTradeRecord& record) { AddTrade(record); }
    void SetOrderQueueItem(common::Bytes item);
    void ApplyOrderRanking(const common::OrderRankingRecord& record);
    void ApplyCancelRanking(const common::CancelRankingRecord& record);
    void ApplyCancelTotals(const common::CancelTotalRecord& record);

private:
    // The report's method fixes the item type, and what the maker returns has to fit it.
    template <class Item, class Record, class Make>
    void AddRow(const Record& record, void (CTradeReport::*add)(int, Side, std::span<const Item>), Make make);
};

}  // namespace transcoder
