// The bodies of a relay server's pushes: the market's time, then items, each a byte that tells its type and
// what belongs to it. They change the driver's tables; the host gets the whole body besides.
#pragma once

#include <initializer_list>

#include "Korvel/Base/RealTime/data_center.h"
#include "common/bytes.h"

namespace relay {

struct PushItem {
    // Of an item without its type. 0 for a type that ends the push.
    size_t size = 0;
    Traffic traffic = Traffic::kNone;
    // Null for what only the host needs. False when the market begins anew.
    bool (*apply)(CDataCenter& center, common::Bytes item) = nullptr;
    // Null for items of one size. Else the size of the item that the bytes begin with, 0 when it isn't whole.
    size_t (*measure)(common::Bytes rest) = nullptr;
};

bool ApplyMarketStatus(CDataCenter& center, const common::MarketStatusRecord& status);
bool ApplyStockStatus(CDataCenter& center, const common::StockStatusRecord& status);
bool ApplyMark(CDataCenter& center, const common::MarkRecord& mark);
template <class Record>
bool ApplyQuote(CDataCenter& center, const Record& record) {
    center.Update(record);
    if constexpr (std::is_same_v<Record, common::IndexRecord>)
        if (driverdata::CodeOf(record) == kReferenceCode) center.indexAge.Restart();
    return true;
}

template <class Record, bool (*kApply)(CDataCenter&, const Record&)>
constexpr PushItem ItemOf(Traffic traffic) {
    return {sizeof(Record), traffic, [](CDataCenter& center, common::Bytes item) {
                return kApply(center, common::ByteReader(item).Read<Record>());
            }};
}
template <class Record>
constexpr PushItem QuoteItemOf(Traffic traffic) {
    return ItemOf<Record, ApplyQuote<Record>>(traffic);
}
constexpr PushItem PassedItem(size_t size) { return {.size = size}; }

constexpr PushItem kMarketStatusItem =
    ItemOf<common::MarketStatusRecord, ApplyMarketStatus>(Traffic::kMarket);
constexpr PushItem kStockStatusItem = ItemOf<common::StockStatusRecord, ApplyStockStatus>(Traffic::kNone);
constexpr PushItem kIndexItem = QuoteItemOf<common::IndexRecord>(Traffic::kIndex);
constexpr PushItem kRepoItem = QuoteItemOf<common::RepoWeightRecord>(Traffic::kRepo);

// By type.
using PushItems = std::array<PushItem, 10>;

struct NumberedItem {
    template <class Type>
    constexpr NumberedItem(Type itemType, const PushItem& pushItem)
        : type(static_cast<size_t>(itemType)), item(pushItem) {}

    size_t type;
    PushItem item;
};

constexpr PushItems MakeItems(std::initializer_list<NumberedItem> items) {
    PushItems table{};
    for (const NumberedItem& numbered : items) table[numbered.type] = numbered.item;
    return table;
}

extern const PushItems kStatusPushItems;

// Applies the items up to the end, to the first one that isn't whole, or to a type that there isn't. False
// when the market begins anew.
bool ApplyPush(const PushItems& items, common::Bytes body, CDataCenter& center);

}  // namespace relay
