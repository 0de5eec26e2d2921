// The rules of the short-term alerts: what a quote is struck by, against what the market knew before it.
#pragma once

#include <cstdint>
#include <optional>

#include "transcoder/market/alerts/alert_memory.h"
#include "transcoder/market/alerts/alert_thresholds.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

// Shares and plain funds.
bool IsWatched(const CategoryTable& categories, int category);
// Whether the rules apply to one of them: to a further trade in Shanghai or Shenzhen, not on its first day.
// The record has the quote merged in and isn't stored yet.
bool MayRaiseAlerts(const MarketContext& context, const L2SnapshotRecord& merged);

struct AlertFinding {
    // The first alert that is new. Most of those behind it count as raised all the same.
    std::optional<AlertKind> kind;
    // What the security's alertState is to be.
    uint8_t alertState;
};

// For the quote that the security at the position is about to get. Of all that is handed in only the memory
// changes.
AlertFinding ApplyAlertRules(const MarketContext& context, const AlertThresholds& thresholds,
                             AlertMemory& memory, int position, const common::NowRecord& now);

}  // namespace transcoder
