#include "transcoder/app/engine/market_partners.h"

#include <algorithm>
#include <utility>

#include "common/calendar.h"

namespace transcoder {

namespace {

constexpr uint64_t kHungMillis = 2 * common::kMinuteMillis;

}  // namespace

Result MarketPartners::Look(LockFile& file, bool isMarketOurs, bool isPartnerHeard, uint64_t now) {
    // A file server that stood still held up all alike.
    if (now - std::exchange(lookedAt_, now) >= kHungMillis / 2) beats_ = {};
    Clear();
    Result result = file.GetReadResult();
    if (!Failed(result) && !isMarketOurs) result = file.AskMarket();
    const bool isTaken = result == platform::kWouldBlock;
    Rows others{};
    if (!Failed(result) || isTaken) result = FindOthers(file, others);
    if (Failed(result)) return result;
    if (isTaken) holder_ = Holder::kAtWork;
    LookAtRows(file.Table(), others, isPartnerHeard, now);
    return common::kSuccess;
}

void MarketPartners::Clear() {
    claims_.clear();
    holder_ = Holder::kNone;
}

Result MarketPartners::FindOthers(LockFile& file, Rows& others) const {
    bool hasOthers = false;
    for (int i = 0; i < std::ssize(others); ++i) {
        if (file.Table().rows[i].runStamp == 0 || file.IsOurs(i)) continue;
        const Result owner = file.AskRow(i);
        if (Failed(owner) && owner != platform::kWouldBlock) return owner;
        others[i] = Failed(owner);
        hasOthers |= others[i];
    }
    // A row is written before it is locked: what was read earlier may be that of a dead one.
    return hasOthers ? file.Read() : common::kSuccess;
}

void MarketPartners::LookAtRows(const common::MarketLockTable& table, const Rows& others, bool isPartnerHeard,
                                uint64_t now) {
    bool isAtWork = false, hangs = false;
    for (int i = 0; i < std::ssize(others); ++i) {
        if (!others[i]) continue;
        const common::MarketLockRow& row = table.rows[i];
        Beat& beat = beats_[i];
        if (beat.number != row.beat) beat = {row.beat, now};
        // Another one has got past it since, however long we have known it.
        const bool isPast = row.hasMarket && !row.IsOfRun(table.taker);
        if (now - beat.since < kHungMillis && !isPast) {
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
}

bool MarketPartners::IsFirstThere() const {
    return std::ranges::any_of(claims_, [](const MarketClaim& other) { return !other.isSpare; });
}

}  // namespace transcoder
