// A Level-2 source's own copy of a security's record, by which its quotes reach the terminals without waiting
// for the market's thread. Taken from the market once a trading day and never written back; also while
// another transcoder has the market, which then has only the securities here. For the source's thread alone.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "transcoder/market/source/host.h"

namespace transcoder {

class CL2Snapshot {
public:
    CL2Snapshot(MarketHost& host, int market, std::string_view code)
        : host_(host), market_(market), code_(code) {}

    // The next quote is merged into the market's record again.
    void Reset() { record_.reset(); }

    // False while the market trades nowhere, and when it lacks the security.
    bool LoadFromMarket();
    // Merges the quote, pushes the result and keeps it. The first one is pushed only if it tells more than
    // the market's record, when a login has asked for it: the market's thread may have been faster with one
    // that came by itself. False when there is no record to be had, and for a quote that is older than it.
    bool Update(const QuoteRecord& quote, bool isAsked = false);

private:
    bool IsElsewhere() const { return host_.state.standsBy[market_]; }

    MarketHost& host_;
    const int market_;
    const std::string code_;
    // Null until it is loaded; the others are of that moment.
    std::unique_ptr<L2SnapshotRecord> record_;
    int date_ = 0;
    int lot_ = 0;
    bool isFromElsewhere_ = false;
};

}  // namespace transcoder
