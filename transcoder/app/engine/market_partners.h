// Who else is there for a market, and whether one of them works on it, as its lock file told at the latest
// look. Who has written nothing there for two minutes hangs. For the market's thread.
#pragma once

#include <vector>

#include "transcoder/app/engine/lock_file.h"
#include "transcoder/app/engine/market_claim.h"

namespace transcoder {

class MarketPartners {
public:
    enum class Holder { kNone, kAtWork, kHung };

    // With the file just read. One that is heard may be making the market's files, in a folder that
    // answers slowly. After a failure nobody can tell who is there, and the answers are those of one who is
    // alone.
    Result Look(LockFile& file, bool isMarketOurs, bool isPartnerHeard, uint64_t now);

    // As one who knows nobody.
    void Clear();

    // Of those that are at work.
    const std::vector<MarketClaim>& Claims() const { return claims_; }
    bool IsFirstThere() const;
    // Another one that has the market.
    Holder GetHolder() const { return holder_; }

private:
    // In paced ticks, since when.
    struct Beat {
        uint64_t number = 0;
        uint64_t since = 0;
    };

    using Rows = std::array<bool, common::MarketLockRows().size()>;

    Result FindOthers(LockFile& file, Rows& others) const;
    void LookAtRows(const common::MarketLockTable& table, const Rows& others, bool isPartnerHeard,
                    uint64_t now);

    std::vector<MarketClaim> claims_;
    Holder holder_ = Holder::kNone;
    std::array<Beat, common::MarketLockRows().size()> beats_;
    uint64_t lookedAt_ = 0;
};

}  // namespace transcoder
