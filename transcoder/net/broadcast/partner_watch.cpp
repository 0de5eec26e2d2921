#include "transcoder/net/broadcast/partner_watch.h"

#include <algorithm>
#include <utility>

#include "common/datatree/name_table.h"

namespace transcoder {

namespace {

bool IsMainlandQuote(uint8_t type) {
    const int market = common::MarketOfKind(type);
    return market == kShanghai || market == kShenzhen;
}

bool ShowsSession(const common::LanStatus& status) {
    return std::ranges::count(status.marketFlags, common::MarketFlag::kInSession) > 0 ||
           status.session == 2 || status.session == 3;
}

}  // namespace

PartnerWatch::PartnerWatch(const BroadcastSettings& settings, EngineState& state, IsOnOurTree isOnOurTree)
    : settings_(settings),
      idleSeconds_(SilenceSecondsOf(settings)),
      state_(state),
      isOnOurTree_(std::move(isOnOurTree)),
      scrambler_(settings.BroadcastKey, {}) {}

void PartnerWatch::Hear(common::Bytes datagram, const common::CalendarTime& now) {
    if (!scrambler_.Covers(common::SecondsOf(now))) scrambler_ = {settings_.BroadcastKey, now};

    common::ByteReader reader(datagram.first(std::min(datagram.size(), sizeof(common::BroadcastBlock))));
    while (reader.Left() >= sizeof(common::LanBroadcastRecord)) {
        auto record = reader.Read<common::LanBroadcastRecord>();
        if (!scrambler_.DescrambleRecord(record) || record.sequence == common::kLanInvalidSequence) continue;
        ++recordCount_;
        if (IsMainlandQuote(record.type) && !sharesTree_) {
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
    statusSecond_ = now.SecondOfDay();
    state_.isPartnerHeard = true;
    const bool isSilent = SharesTree(status);
    if (!isSilent) lastHeard_ = statusSecond_;
    if (settings_.MDXMODE == WorkMode::kHotStandby)
        return !isSilent && state_.g_nStandbyState.exchange(kStandbyListening) != kStandbyListening;
    if (settings_.MDXMODE != WorkMode::kFollower) return false;

    if (!isSilent) state_.g_bBroadcastOn = false;
    partnerDate_ = now.Date8();
    // On our tree its last market may have come to us.
    if (ShowsSession(status))
        state_.g_nPartnerState = kPartnerInSession;
    else if (!isSilent)
        state_.g_nPartnerState = 0;
    return true;
}

bool PartnerWatch::SharesTree(const common::LanStatus& status) {
    if (std::exchange(knownStamp_, status.runStamp) != status.runStamp || !sharesTree_)
        sharesTree_ = isOnOurTree_(status);
    return sharesTree_;
}

void PartnerWatch::CheckIdle(const common::CalendarTime& now) {
    const int age = now.SecondOfDay() - statusSecond_;
    if (age < 0 || age >= idleSeconds_) state_.isPartnerHeard = false;
    if (settings_.MDXMODE == WorkMode::kHotStandby) {
        if (!IsPartnerDue())
            lastHeard_ = now.SecondOfDay();
        else if (SilenceReachedLimit(now))
            MoveStandbyState(kStandbyListening, kStandbyTakeOver);
        // Set at every check: the markets may have turned a take-over down, as they do all night.
        state_.g_bBroadcastOn = state_.g_nStandbyState != kStandbyListening;
    } else if (settings_.MDXMODE == WorkMode::kFollower) {
        if (partnerDate_ != now.Date8())
            state_.g_nPartnerState = 0;
        else if (SilenceReachedLimit(now))
            state_.g_bBroadcastOn = true;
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
