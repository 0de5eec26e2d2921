// How the items of a relay server's pushes change the driver's tables.
#pragma once

#include "Korvel/Base/RealTime/data_center.h"
#include "common/wire/push_items.h"

namespace relay {

using PushItem = common::PushItem<CDataCenter>;
using PushItems = common::PushItems<CDataCenter>;
constexpr auto MakeItems = common::MakePushItems<CDataCenter>;

void ApplyMarketStatus(CDataCenter& center, const common::MarketStatusRecord& status);
void ApplyStockStatus(CDataCenter& center, const common::StockStatusRecord& status);
void ApplyMark(CDataCenter& center, const common::MarkRecord& mark);
template <class Record>
void ApplyQuote(CDataCenter& center, const Record& record) {
    center.Update(record);
    if constexpr (std::is_same_v<Record, common::IndexRecord>)
        if (driverdata::CodeOf(record) == driverdata::kMainIndexCode) center.indexAge.Restart();
}

template <class Record, void (*kApply)(CDataCenter&, const Record&), Traffic kTraffic>
constexpr PushItem kItemOf = {.size = sizeof(Record), .apply = [](CDataCenter& center, common::Bytes item) {
                                  if constexpr (kTraffic != Traffic::kNone)
                                      center.traffic[static_cast<size_t>(kTraffic)].Add(sizeof(Record));
                                  kApply(center, common::ByteReader(item).Read<Record>());
                              }};

constexpr PushItem kMarketStatusItem =
    kItemOf<common::MarketStatusRecord, ApplyMarketStatus, Traffic::kMarket>;
constexpr PushItem kStockStatusItem = kItemOf<common::StockStatusRecord, ApplyStockStatus, Traffic::kNone>;
constexpr PushItem kMarkItem = kItemOf<common::MarkRecord, ApplyMark, Traffic::kExtended>;
constexpr PushItem kIndexItem = kItemOf<common::IndexRecord, ApplyQuote, Traffic::kIndex>;
constexpr PushItem kRepoItem = kItemOf<common::RepoWeightRecord, ApplyQuote, Traffic::kRepo>;
template <class StockRecord>
constexpr PushItem kStockItem = kItemOf<StockRecord, ApplyQuote, Traffic::kStock>;
// An item that only the host needs.
constexpr PushItem PassedItem(size_t size) { return {.size = size}; }

extern const PushItems kStatusPushItems;

}  // namespace relay
