#include "transcoder/app/engine/market_partners.h"

#include <algorithm>
#include <utility>

#include "common/calendar.h"

namespace transcoder {

namespace {

constexpr uint64_t kHungMillis = 2 * common::kMinuteMillis;

}  // namespace

Result MarketPartners::Look(const LockFile& file, bool isPartnerHeard, uint64_t now) {
    // A file server that stood still held up all alike.
    if (now - std::exchange(lookedAt_, now) >= kHungMillis / 2) beats_ = {};
    const Result result = LookAt(file, isPartnerHeard, now);
    if (Failed(result)) {
        claims_.clear();
        holder_ = Holder::kNobody;
    }
    return result;
}

Result MarketPartners::LookAt(const LockFile& file, bool isPartnerHeard, uint64_t now) {
    claims_.clear();
    common::MarketLockRows rows;
    if (const Result result = file.Read(rows); Failed(result)) return result;
    const Result market = file.AskMarket();
    if (Failed(market) && market != platform::kWouldBlock) return market;
    holder_ = Failed(market) ? Holder::kAtWork : Holder::kNobody;
    for (int i = 0; i < std::ssize(rows); ++i) {
        const common::MarketLockRow& row = rows[i];
        const Result owner = row.runStamp == 0 ? common::kSuccess : file.AskRow(i);
        if (!Failed(owner)) continue;
        if (owner != platform::kWouldBlock) return owner;
        Beat& beat = beats_[i];
        if (beat.number != row.beat) beat = {row.beat, now};
        if (now - beat.since < kHungMillis)
            claims_.push_back({row.isSpare != 0, static_cast<Supply>(row.supply)});
        else if (row.hasMarket && !isPartnerHeard && holder_ != Holder::kNobody)
            holder_ = row.isSpare ? Holder::kHungSpare : Holder::kHungFirst;
    }
    return common::kSuccess;
}

bool MarketPartners::IsFirstThere() const {
    return std::ranges::any_of(claims_, [](const MarketClaim& other) { return !other.isSpare; });
}

}  // namespace transcoder
