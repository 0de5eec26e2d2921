#include "transcoder/net/broadcast/partner_watch.h"

#include <algorithm>

#include "common/datatree/name_table.h"

namespace transcoder {

namespace {

int IdleSecondsOf(int setting) {
    constexpr int kLongest = 29;
    return setting >= 1 && setting <= kLongest ? setting : kDefaultCheckTimeout;
}

bool IsMainlandQuote(uint8_t type) {
    const int market = common::MarketOfKind(type);
    return market == kShanghai || market == kShenzhen;
}

bool ShowsSession(const common::LanStatus& status) {
    return std::ranges::count(status.marketFlags, common::MarketFlag::kInSession) > 0 ||
           status.session == 2 || status.session == 3;
}

// A partner opens without its source after six minutes, if it can.
constexpr int kPatienceSeconds = 4 * 60;

}  // namespace

PartnerWatch::PartnerWatch(const BroadcastSettings& settings, EngineState& state)
    : settings_(settings),
      idleSeconds_(IdleSecondsOf(settings.CheckTimeout)),
      state_(state),
      scrambler_(settings.BroadcastKey, {}) {}

void PartnerWatch::Hear(common::Bytes datagram, const common::CalendarTime& now) {
    if (!scrambler_.Covers(common::SecondsOf(now))) scrambler_ = {settings_.BroadcastKey, now};

    common::ByteReader reader(datagram.first(std::min(datagram.size(), sizeof(common::BroadcastBlock))));
    while (reader.Left() >= sizeof(common::LanBroadcastRecord)) {
        auto record = reader.Read<common::LanBroadcastRecord>();
        if (!scrambler_.DescrambleRecord(record) || record.sequence == common::kLanInvalidSequence) continue;
        ++recordCount_;
        if (IsMainlandQuote(record.type) && !isOutdone_) {
            lastHeard_ = now.SecondOfDay();
            // From running on it may be our own.
            MoveStandbyState(kStandbyTakeOver, kStandbyListening);
        }
        if (record.type != common::kLanStatus) continue;
        if (HearStatus(common::ByteReader(record.body).Read<common::LanStatus>(), now)) return;
    }
}

bool PartnerWatch::HearStatus(const common::LanStatus& status, const common::CalendarTime& now) {
    if (status.customerNumber == settings_.CustomerNumber && status.runStamp == settings_.RunStamp)
        return false;
    const int second = now.SecondOfDay();
    if (settings_.MDXMODE == WorkMode::kHotStandby) {
        statusSecond_ = second;
        state_.isPartnerHeard = true;
        isOutdone_ = IsOutdone(status, second);
        if (isOutdone_) return false;
        lastHeard_ = second;
        return state_.g_nStandbyState.exchange(kStandbyListening) != kStandbyListening;
    }
    lastHeard_ = second;
    if (settings_.MDXMODE != WorkMode::kFollower) return false;

    state_.g_bBroadcastOn = false;
    partnerDate_ = now.Date8();
    state_.g_nPartnerState = ShowsSession(status) ? kPartnerInSession : 0;
    return true;
}

bool PartnerWatch::IsOutdone(const common::LanStatus& status, int second) {
    bool isWaiting = false;
    bool hasLeftOurs = false;
    bool hasTakenOurs = false;
    for (int market = 0; market < kMarketCount; ++market) {
        const SoleQuotes ours = state_.soleQuotes[market];
        if (ours == SoleQuotes::kNone || status.session != 0) continue;
        const common::MarketFlag its = status.marketFlags[market];
        // Once we open the market it is refused, which ends no wait. For Hong Kong it may wait all day.
        if (market != kHongKong)
            isWaiting |= its == common::MarketFlag::kOpening ||
                         (its == common::MarketFlag::kStandby && waitsSince_ >= 0);
        // Past our lock: it has a data tree of its own, or the file server's locks are worth nothing.
        if (ours == SoleQuotes::kAtWork)
            (its == common::MarketFlag::kStandby ? hasLeftOurs : hasTakenOurs) = true;
    }
    if (!isWaiting)
        waitsSince_ = -1;
    else if (waitsSince_ < 0 || waitsSince_ > second)
        waitsSince_ = second;
    return (hasLeftOurs && !hasTakenOurs) || (isWaiting && second - waitsSince_ >= kPatienceSeconds);
}

void PartnerWatch::CheckIdle(const common::CalendarTime& now) {
    if (settings_.MDXMODE == WorkMode::kHotStandby) {
        const int age = now.SecondOfDay() - statusSecond_;
        if (age < 0 || age >= idleSeconds_) state_.isPartnerHeard = false;
        if (!IsPartnerDue())
            lastHeard_ = now.SecondOfDay();
        else if (SilenceReachedLimit(now))
            MoveStandbyState(kStandbyListening, kStandbyTakeOver);
        // Set at every check: the markets may have turned a take-over down, as they do all night.
        state_.g_bBroadcastOn = state_.g_nStandbyState != kStandbyListening;
    } else if (settings_.MDXMODE == WorkMode::kFollower) {
        if (partnerDate_ == now.Date8() && SilenceReachedLimit(now)) state_.g_bBroadcastOn = true;
    }
}

// A partner that has nothing to do says nothing.
bool PartnerWatch::IsPartnerDue() const {
    return std::ranges::any_of(state_.isWithinHours, [](const auto& isWithin) { return isWithin.load(); });
}

bool PartnerWatch::SilenceReachedLimit(const common::CalendarTime& now) {
    const int second = now.SecondOfDay();
    if (lastHeard_ < 0 || lastHeard_ > second) lastHeard_ = second;
    if (second - lastHeard_ < idleSeconds_) return false;
    lastHeard_ = second;
    return true;
}

bool PartnerWatch::MoveStandbyState(int from, int to) {
    return state_.g_nStandbyState.compare_exchange_strong(from, to);
}

}  // namespace transcoder
