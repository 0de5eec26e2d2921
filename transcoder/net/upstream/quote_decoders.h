// Which messages of an upstream server a client takes into its tables once it has the codes.
#pragma once

#include "common/bytes.h"
#include "common/wire/upstream_messages.h"
#include "transcoder/market/level2/store.h"
#include "transcoder/market/source/quote_table.h"

namespace transcoder {

struct UpstreamTables {
    MarketHost& host;
    QuoteTable& quotes;
    // Null for Level 1.
    Level2Store* level2;
};

struct QuoteDecoder {
    common::UpstreamFunction function;
    // False at a record that can't be, which is logged. Those before it stay.
    bool (*take)(const UpstreamTables& tables, common::Bytes data);
    // Before the records stands where the next page starts.
    bool hasPages = false;
};

// Null for any other message.
const QuoteDecoder* FindQuoteDecoder(common::UpstreamFunction function, bool isLevel2);

}  // namespace transcoder
