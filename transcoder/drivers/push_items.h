// The items of drivers' pushes, as they reach an adapter.
#pragma once

#include "common/wire/push_items.h"

namespace transcoder {

class DriverAdapter;

using ItemKind = common::PushItem<DriverAdapter>;

// For an operation of an adapter that takes one record.
template <auto kOperation>
struct ItemFor;
template <class Adapter, class Result, class Record, Result (Adapter::*kOperation)(const Record&)>
struct ItemFor<kOperation> {
    static void Apply(DriverAdapter& adapter, common::Bytes item) {
        (static_cast<Adapter&>(adapter).*kOperation)(common::ByteReader(item).Read<Record>());
    }
    static constexpr ItemKind kKind{.size = sizeof(Record), .apply = Apply};
};

constexpr ItemKind SkippedItem(size_t size) { return {.size = size}; }

using ItemTable = common::PushItems<DriverAdapter>;
constexpr auto MakeItems = common::MakePushItems<DriverAdapter>;

}  // namespace transcoder
