// The items of feed drivers' pushes: what follows the market time, each behind a byte that tells its type.
// Whoever reads them has a table of the types, and an object that takes the items in.
#pragma once

#include <array>
#include <initializer_list>

#include "common/bytes.h"

namespace common {

template <class Target>
struct PushItem {
    // Of an item without its type. 0 for a type that ends the push.
    size_t size = 0;
    // Null for what is skipped. Gets items that are whole.
    void (*apply)(Target& target, Bytes item) = nullptr;
    // Null for items of one size. Else the size of the item that the bytes begin with, 0 when it isn't whole.
    size_t (*measure)(Bytes rest) = nullptr;
};

// By type.
template <class Target>
using PushItems = std::array<PushItem<Target>, 26>;

template <class Target>
struct NumberedPushItem {
    template <class Type>
    constexpr NumberedPushItem(Type itemType, const PushItem<Target>& pushItem)
        : type(static_cast<size_t>(itemType)), item(pushItem) {}

    size_t type;
    PushItem<Target> item;
};

template <class Target>
constexpr PushItems<Target> MakePushItems(std::initializer_list<NumberedPushItem<Target>> items) {
    PushItems<Target> table{};
    for (const NumberedPushItem<Target>& numbered : items) table[numbered.type] = numbered.item;
    return table;
}

// Applies the items up to the end, to the first one that isn't whole, or to a type that there isn't, and only
// as long as they are wanted.
template <class Target, class IsWanted = bool (*)()>
void ApplyPushItems(
    const PushItems<Target>& types, Bytes items, Target& target, IsWanted isWanted = [] { return true; }) {
    while (!items.empty() && isWanted()) {
        const uint8_t type = items[0];
        if (type >= types.size()) return;
        items = items.subspan(1);
        const PushItem<Target>& item = types[type];
        const size_t size = item.measure ? item.measure(items) : item.size;
        if (size == 0 || size > items.size()) return;
        if (item.apply) item.apply(target, items.first(size));
        items = items.subspan(size);
    }
}

}  // namespace common
