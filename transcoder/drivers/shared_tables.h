// What the Level-1 and the Level-2 adapter of a market have in common: side tables and items of pushes.
#pragma once

#include "transcoder/drivers/driver_adapter.h"

namespace transcoder {

std::span<const SideTable> SideTablesOf(int market);

// For records that change nothing but their security's quote.
template <class Record>
constexpr ItemKind kRecordItem = ItemFor<&DriverAdapter::ApplyRecord<Record>>::kKind;
constexpr ItemKind kMarketStatusItem = ItemFor<&DriverAdapter::ApplyMarketStatus>::kKind;
constexpr ItemKind kHltValuesItem = ItemFor<&DriverAdapter::ApplyHltValues>::kKind;

// What Shanghai's status pushes hold: marks and circuit breakers.
extern const ItemTable kShanghaiStatusItems;

}  // namespace transcoder
