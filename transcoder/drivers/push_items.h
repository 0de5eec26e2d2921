// The items of drivers' pushes: what follows the market time, each behind a byte that tells its type.
#pragma once

#include <array>
#include <initializer_list>

#include "common/bytes.h"

namespace transcoder {

class DriverAdapter;

struct ItemKind {
    // Of an item without its type. 0 for a type that ends the push.
    size_t size = 0;
    // Null for what is skipped. Gets items that are whole.
    void (*apply)(DriverAdapter& adapter, common::Bytes item) = nullptr;
    // Null for items of one size. Else the size of the item that the bytes begin with, 0 when it isn't whole.
    size_t (*measure)(common::Bytes rest) = nullptr;
};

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

// By type.
using ItemTable = std::array<ItemKind, 26>;

struct NumberedItem {
    template <class Type>
    constexpr NumberedItem(Type itemType, const ItemKind& itemKind)
        : type(static_cast<size_t>(itemType)), kind(itemKind) {}

    size_t type;
    ItemKind kind;
};

constexpr ItemTable MakeItems(std::initializer_list<NumberedItem> items) {
    ItemTable table{};
    for (const NumberedItem& item : items) table[item.type] = item.kind;
    return table;
}

// Applies the items up to the end, to the first one that isn't whole, or to a type that there isn't.
void ApplyItems(const ItemTable& kinds, common::Bytes items, DriverAdapter& adapter);

}  // namespace transcoder
