#include "Korvel/Base/RealTime/push_items.h"

namespace relay {

using common::Bytes;
using common::StatusItem;

namespace {

constexpr PushItem kUnusedStatus = PassedItem(common::kUnusedStatusItemSize);

}  // namespace

constinit const PushItems kStatusPushItems =
    MakeItems({{StatusItem::kMark, ItemOf<common::MarkRecord, ApplyMark>(Traffic::kExtended)},
               {1, kUnusedStatus},
               {2, kUnusedStatus},
               {3, kUnusedStatus},
               {StatusItem::kLastUnused, kUnusedStatus}});

bool ApplyMarketStatus(CDataCenter& center, const common::MarketStatusRecord& status) {
    driverdata::MMarketInfo& market = center.tables->market;
    const common::DriverMarketInfo known = market.GetBlock();
    if (status.date != known.date || (status.state == 0 && known.state != 0)) return false;
    market.SetState(status.state);
    market.SetMarketTime(status.time);
    center.statusAge.Restart();
    return true;
}

bool ApplyStockStatus(CDataCenter& center, const common::StockStatusRecord& status) {
    center.tables->names.UpdateField(driverdata::CodeOf(status), &common::NameCodeRecord::status,
                                     status.status);
    return true;
}

bool ApplyMark(CDataCenter& center, const common::MarkRecord& mark) {
    center.tables->extCodes.UpdateField(driverdata::CodeOf(mark), &common::ExtCodeRecord::mark, mark.mark);
    return true;
}

bool ApplyPush(const PushItems& items, Bytes body, CDataCenter& center) {
    common::ByteReader reader(body);
    center.tables->market.SetMarketTime(reader.Read<uint32_t>());
    while (reader.Left() > 0) {
        const uint8_t type = reader.Read<uint8_t>();
        if (type >= items.size()) break;
        const PushItem& item = items[type];
        const size_t size = item.measure ? item.measure(body.subspan(reader.Position())) : item.size;
        const Bytes record = reader.Take(size);
        if (record.empty()) break;
        if (item.traffic != Traffic::kNone)
            center.traffic[static_cast<size_t>(item.traffic)].Add(static_cast<uint32_t>(size));
        if (item.apply && !item.apply(center, record)) return false;
    }
    return true;
}

}  // namespace relay
