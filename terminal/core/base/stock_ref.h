// How the terminal names markets and securities.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/datatree/markets.h"

namespace terminal {

using common::kHongKong;
using common::kShanghai;
using common::kShenzhen;
// Their files come from others than our transcoder.
constexpr int kFutures = 3;
constexpr int kNeeq = 4;
constexpr int kMarketCount = 5;

// The longest code, that of a Hong Kong security, and the longest name of a security, a category or a list.
constexpr size_t kCodeLength = 6;
constexpr size_t kHongKongCodeLength = 5;
constexpr size_t kNameBytes = 8;

struct StockRef {
    constexpr StockRef() = default;
    constexpr StockRef(int ofMarket, int ofCategory, int atIndex)
        : market(static_cast<uint8_t>(ofMarket)),
          category(static_cast<uint8_t>(ofCategory)),
          index(static_cast<uint16_t>(atIndex)) {}

    bool operator==(const StockRef&) const = default;

    bool IsIndex() const { return category == 0; }
    // The futures keep their category 0 among the quote slots.
    bool HasIndexSlot() const { return IsIndex() && market != kFutures; }
    // Lists don't agree on the category of every security.
    bool IsSameAs(StockRef other) const {
        return market == other.market && index == other.index && HasIndexSlot() == other.HasIndexSlot();
    }

    uint8_t market = 0;
    uint8_t category = 0;
    // Among the market's index slots, or among its quote slots.
    uint16_t index = 0;
};

}  // namespace terminal
