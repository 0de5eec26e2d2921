// What the gateway's snapshots change in the day's tables, whatever wire they came on. Values are as the
// gateway has them (common/wire/gateway_messages.h).
#pragma once

#include <span>
#include <string_view>

#include "common/wire/gateway_messages.h"
#include "v5source/store/market_store.h"

namespace v5 {

struct SnapshotEntry {
    common::GatewayEntryKind kind;
    int64_t value;
    // Of a bid or an ask.
    int64_t volume = 0;
    int level = 0;
};

struct Snapshot {
    std::string_view code;
    // The first two characters.
    char phase[2];
    int64_t prevClose;
    int64_t tradeCount;
    int64_t volume;
    int64_t amount;
    std::span<const SnapshotEntry> entries;
};

// A security that isn't in the day's tables is passed over.
void TakeStockSnapshot(const Snapshot& snapshot, const DayTables& day, MProcessIO& store);
void TakeIndexSnapshot(const Snapshot& snapshot, const DayTables& day, MProcessIO& store);
// What so many securities have traded together.
void TakeVolumeStatistics(const Snapshot& snapshot, uint32_t securities, const DayTables& day,
                          MProcessIO& store);

}  // namespace v5
