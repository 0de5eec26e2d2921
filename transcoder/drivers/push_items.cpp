/*
 * Walks a push as a run of items, a type byte before each, and lets the given table say how long
 * an item is and who takes it.
 */
#include "transcoder/drivers/push_items.h"

namespace transcoder {

void ApplyItems(const ItemTable& kinds, common::Bytes items, DriverAdapter& adapter) {
    while (!items.empty()) {
        const uint8_t type = items[0];
        if (type >= kinds.size()) return;
        items = items.subspan(1);
        const ItemKind& kind = kinds[type];
        const size_t size = kind.measure ? kind.measure(items) : kind.size;
        // An unknown length also ends the walk, as the next type byte couldn't be found.
        if (size == 0 || size > items.size()) return;
        if (kind.apply) kind.apply(adapter, items.first(size));
        items = items.subspan(size);
    }
}

}  // namespace transcoder
