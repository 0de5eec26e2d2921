// The events that changed a security's shares or its price, from its weight file.
#pragma once

#include <span>
#include <vector>

#include "common/datatree/history_files.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

struct ExRightsEvent {
    // YYYYMMDD.
    int32_t date = 0;
    // The record's split, which counts in Hong Kong only; 0 is none.
    int32_t factor = 0;
    common::WeightRecord record{};
};

enum class ExRightsFilter {
    kAll,
    // The events up to the trading date that change the price, and the oldest for its number of shares.
    kEffective,
};

// Of the last 76 records, the oldest first. Empty without the file.
std::vector<ExRightsEvent> ReadExRightsRecords(const QuoteTables& tables, StockRef stock,
                                               ExRightsFilter filter);
// The events that kEffective gives, for callers that have read all.
std::vector<ExRightsEvent> EffectiveEvents(std::span<const ExRightsEvent> all, int32_t tradingDate);

}  // namespace terminal
