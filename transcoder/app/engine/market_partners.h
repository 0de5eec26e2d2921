// Who else is there for a market, and whether one of them works on it, as its lock file told at the latest
// look. Who has written nothing there for two minutes hangs. For the market's thread.
#pragma once

#include <array>
#include <vector>

#include "transcoder/app/engine/lock_file.h"
#include "transcoder/app/engine/market_claim.h"

namespace transcoder {

class MarketPartners {
public:
    enum class Holder { kNobody, kAtWork, kHungSpare, kHungFirst };

    // A partner that is heard may be making the market's files, in a folder that answers slowly. After a
    // failure nobody can tell who is there, and the answers are those of one who is alone.
    Result Look(const LockFile& file, bool isPartnerHeard, uint64_t now);
    void Forget();

    // Of those that are at work.
    const std::vector<MarketClaim>& Claims() const { return claims_; }
    bool IsFirstThere() const;
    Holder GetHolder() const { return holder_; }

private:
    // Since when a number is the same that changes while its writer is at work. In paced ticks.
    struct Beat {
        uint64_t number = ~uint64_t{0};
        uint64_t since = 0;

        bool GoesOn(uint64_t present, uint64_t now);
    };

    Result LookAt(const LockFile& file, bool isPartnerHeard, uint64_t now);

    std::vector<MarketClaim> claims_;
    Holder holder_ = Holder::kNobody;
    std::array<Beat, common::kMarketLockRows> beats_;
    Beat holdersBeat_;
};

}  // namespace transcoder
