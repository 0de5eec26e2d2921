#include "transcoder/app/engine/market_partners.h"

#include <algorithm>
#include <utility>

#include "common/calendar.h"

namespace transcoder {

namespace {

constexpr uint64_t kHungMillis = 2 * common::kMinuteMillis;

}  // namespace

Result MarketPartners::Look(const LockFile& file, bool isMarketOurs, bool isPartnerHeard, uint64_t now) {
    // A file server that stood still held up all alike.
    if (now - std::exchange(lookedAt_, now) >= kHungMillis / 2) beats_ = {};
    Clear();
    Result result = file.GetReadResult();
    if (!Failed(result) && !isMarketOurs) result = file.AskMarket();
    if (result == platform::kWouldBlock) {
        holder_ = Holder::kAtWork;
        result = common::kSuccess;
    }
    if (!Failed(result)) result = LookAtRows(file, isPartnerHeard, now);
    if (Failed(result)) Clear();
    return result;
}

void MarketPartners::Clear() {
    claims_.clear();
    holder_ = Holder::kNone;
}

Result MarketPartners::LookAtRows(const LockFile& file, bool isPartnerHeard, uint64_t now) {
    const common::MarketLockRows& rows = file.Table().rows;
    bool isAtWork = false, hangs = false;
    for (int i = 0; i < std::ssize(rows); ++i) {
        const common::MarketLockRow& row = rows[i];
        const Result owner = row.runStamp == 0 || file.IsOurs(i) ? common::kSuccess : file.AskRow(i);
        if (!Failed(owner)) continue;
        if (owner != platform::kWouldBlock) return owner;
        Beat& beat = beats_[i];
        if (beat.number != row.beat) beat = {row.beat, now};
        if (now - beat.since < kHungMillis) {
            claims_.push_back({row.isSpare != 0, static_cast<Supply>(row.supply)});
            isAtWork |= row.hasMarket != 0;
        } else {
            hangs |= row.hasMarket != 0;
        }
    }
    // One that has got past a hung one has no lock.
    if (isAtWork)
        holder_ = Holder::kAtWork;
    else if (hangs && !isPartnerHeard && holder_ == Holder::kAtWork)
        holder_ = Holder::kHung;
    return common::kSuccess;
}

bool MarketPartners::IsFirstThere() const {
    return std::ranges::any_of(claims_, [](const MarketClaim& other) { return !other.isSpare; });
}

}  // namespace transcoder
