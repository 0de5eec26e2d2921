#include "transcoder/app/engine/market_partners.h"

#include <algorithm>

#include "common/calendar.h"

namespace transcoder {

namespace {

constexpr uint64_t kHungMillis = 2 * common::kMinuteMillis;

}  // namespace

bool MarketPartners::Beat::GoesOn(uint64_t present, uint64_t now) {
    if (number != present) *this = {present, now};
    return now - since < kHungMillis;
}

void MarketPartners::Forget() {
    claims_.clear();
    holder_ = Holder::kNobody;
}

Result MarketPartners::Look(const LockFile& file, bool isPartnerHeard, uint64_t now) {
    Forget();
    const Result result = LookAt(file, isPartnerHeard, now);
    if (Failed(result)) Forget();
    return result;
}

Result MarketPartners::LookAt(const LockFile& file, bool isPartnerHeard, uint64_t now) {
    common::MarketLockFile content;
    if (const Result result = file.Read(content); Failed(result)) return result;
    Holder hung = Holder::kHungFirst;
    for (int i = 0; i < common::kMarketLockRows; ++i) {
        const common::MarketLockRow& row = content.rows[i];
        if (row.runStamp == 0) continue;
        const bool isAtWork = beats_[i].GoesOn(row.beat, now);
        const Result result = file.AskRow(i);
        if (Failed(result) && result != platform::kWouldBlock) return result;
        if (!Failed(result)) continue;
        if (row.hasMarket && row.isSpare) hung = Holder::kHungSpare;
        if (isAtWork) claims_.push_back({row.isSpare != 0, static_cast<Supply>(row.supply)});
    }

    const Result result = file.AskMarket();
    // The next one who takes it has all the time from then on.
    if (!Failed(result) || isPartnerHeard) holdersBeat_ = {};
    const bool goesOn = holdersBeat_.GoesOn(content.beat, now);
    if (result != platform::kWouldBlock) return result;
    holder_ = goesOn ? Holder::kAtWork : hung;
    return common::kSuccess;
}

bool MarketPartners::IsFirstThere() const {
    return std::ranges::any_of(claims_, [](const MarketClaim& other) { return !other.isSpare; });
}

}  // namespace transcoder
