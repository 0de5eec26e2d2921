#include "Korvel/Base/RealTime/push_items.h"

namespace relay {

using common::StatusItem;

constinit const PushItems kStatusPushItems = MakeItems({{StatusItem::kMark, kMarkItem},
                                                        {1, PassedItem(common::kUnusedStatusItemSize)},
                                                        {2, PassedItem(common::kUnusedStatusItemSize)},
                                                        {3, PassedItem(common::kUnusedStatusItemSize)},
                                                        {4, PassedItem(common::kUnusedStatusItemSize)}});

void ApplyMarketStatus(CDataCenter& center, const common::MarketStatusRecord& status) {
    driverdata::MMarketInfo& market = center.tables->market;
    const common::DriverMarketInfo known = market.GetBlock();
    if (status.date != known.date || (status.state == 0 && known.state != 0)) center.isOutdated = true;
    market.SetState(status.state);
    market.SetMarketTime(status.time);
    center.statusAge.Restart();
}

void ApplyStockStatus(CDataCenter& center, const common::StockStatusRecord& status) {
    center.tables->names.EditByCode(driverdata::CodeOf(status), [&](common::NameCodeRecord& name) {
        std::ranges::copy(status.status, name.status);
    });
}

void ApplyMark(CDataCenter& center, const common::MarkRecord& mark) {
    center.tables->extCodes.EditByCode(driverdata::CodeOf(mark),
                                       [&](common::ExtCodeRecord& code) { code.mark = mark.mark; });
}

}  // namespace relay
