/*
 * Judges how reliable a market's quotes are, and from that who holds or may take the market.
 * SupplyWatch turns repeated yes-or-no reports into a Supply; MustLeave and MayTake compare such
 * claims pairwise and change nothing.
 */
#include "transcoder/app/engine/market_claim.h"

#include <algorithm>

#include "common/calendar.h"

namespace transcoder {

namespace {

constexpr uint64_t kSteadyMillis = common::kMinuteMillis;
constexpr uint64_t kNoneMillis = 2 * common::kMinuteMillis;

bool HasOnlyOther(const MarketClaim& one, const MarketClaim& other) {
    return one.supply == Supply::kNone && other.supply == Supply::kSteady;
}

}  // namespace

void SupplyWatch::Tell(bool hasQuotes, uint64_t now) {
    // The first report counts as quotes even without any, so a fresh start stays unsteady for two
    // minutes before it becomes none.
    if (hasQuotes || !hadAt_) hadAt_ = now;
    if (!hasQuotes) return hasSince_.reset();
    if (!hasSince_) hasSince_ = now;
}

Supply SupplyWatch::At(uint64_t now) const {
    if (hasSince_ && now - *hasSince_ >= kSteadyMillis) return Supply::kSteady;
    return hadAt_ && now - *hadAt_ < kNoneMillis ? Supply::kUnsteady : Supply::kNone;
}

bool MustLeave(const MarketClaim& holder, std::span<const MarketClaim> others) {
    return std::ranges::any_of(others, [&](const MarketClaim& other) {
        if (holder.isSpare && !other.isSpare)
            return other.supply == Supply::kSteady || holder.supply == Supply::kNone;
        return HasOnlyOther(holder, other);
    });
}

// One objection among the others is enough to refuse; with no others the answer is yes.
bool MayTake(const MarketClaim& asker, std::span<const MarketClaim> others) {
    return std::ranges::none_of(others, [&](const MarketClaim& other) {
        // A first one that has quotes, or had them just now, needs no spare.
        return asker.isSpare && !other.isSpare ? !HasOnlyOther(other, asker) : HasOnlyOther(asker, other);
    });
}

}  // namespace transcoder
