// What the messages of an upstream server do to its client's quotes and, with Level 2, to the containers of
// single trades and orders. For the client's thread.
//
// After each login the server tells of the client's market and gives its codes, which fill a list beside the
// quote table and come into it whole, without marks. All other messages tell a security by its place there.
#pragma once

#include <optional>
#include <vector>

#include "common/wire/upstream_messages.h"
#include "common/wire/upstream_records.h"
#include "transcoder/net/upstream/quote_decoders.h"

namespace transcoder {

struct UpstreamMessage {
    common::UpstreamFunction function;
    uint16_t sequence;
    // Not negative: errors have no data.
    int16_t status;
    // Behind the head.
    common::Bytes data;

    bool IsReply() const { return sequence < common::kFirstUpstreamPush; }
    bool IsLastFrame() const {
        return status % common::kFramesInStatus >= status / common::kFramesInStatus - 1;
    }
    bool EndsReply() const { return IsReply() && IsLastFrame(); }
};

enum class Taken {
    // A message of another kind: logins, registrations, the market and its time among them.
    kUnknown,
    // A record that can't be. It was logged, and what came before it stays.
    kBad,
    kMore,
    // This was the last frame of a reply.
    kDone,
};

struct TakenMessage {
    Taken taken;
    // Of a table that comes in pages, with the last frame of a reply: where the next page starts.
    int nextStart = 0;
};

class UpstreamQuotes {
public:
    // The market is the server's number of it. The store is that of a Level-2 client, else null.
    UpstreamQuotes(MarketHost& host, QuoteTable& quotes, uint8_t market, Level2Store* level2)
        : tables_{host, quotes, level2}, market_(market) {}

    // Takes market information and gives the client's market, whose codes are then awaited. Nothing when the
    // server doesn't tell of it, or not of all its types.
    std::optional<common::UpstreamMarket> TakeMarket(common::Bytes data);
    // With the last codes the table is in place, and so are the containers with their ticks. Without any code
    // the old table stays, and CodeCount is 0.
    TakenMessage Take(const UpstreamMessage& message);
    // Of the latest code table, as far as it has come.
    int CodeCount() const { return codeCount_; }

    // The client's market in a market-time push. Nothing when the push doesn't tell of it.
    std::optional<common::UpstreamMarketTime> FindMarketTime(common::Bytes data) const;

private:
    Taken TakeCodes(const UpstreamMessage& message);
    QuoteRecord MakeQuote(const common::UpstreamCode& code) const;
    void PutCodesInPlace();

    const UpstreamTables tables_;
    const uint8_t market_;

    // Announced for the code table: how many codes, and the price unit of each type.
    int announcedCodes_ = 0;
    std::vector<int32_t> units_;
    QuoteList codes_;
    int codeCount_ = 0;
};

}  // namespace transcoder
