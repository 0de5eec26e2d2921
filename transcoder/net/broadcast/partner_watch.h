// What a spare transcoder makes of the LAN broadcast: it takes over when its partner has been silent for
// CheckTimeout within the hours of a market, and steps back when the partner's status is heard again. Where
// this transcoder alone has quotes for a market, a partner counts as silent that leaves the market to it, or
// waits to open it for four minutes. Moves the work-mode words of the engine; never sets the clock. Fed by
// one thread; any may ask the two questions.
#pragma once

#include <atomic>
#include <cstdint>

#include "common/wire/lan_scrambler.h"
#include "common/wire/lan_status.h"
#include "transcoder/market/source/engine_state.h"
#include "transcoder/net/broadcast/broadcast_settings.h"

namespace transcoder {

class PartnerWatch {
public:
    PartnerWatch(const BroadcastSettings& settings, EngineState& state);

    // A datagram as it came.
    void Hear(common::Bytes datagram, const common::CalendarTime& now);
    // Silence counts from the first call, and anew from midnight; in hot standby from a market's start time.
    void CheckIdle(const common::CalendarTime& now);

    // Follower: the day, YYYYMMDD by our clock, on which the partner's status was last heard; 0 before.
    int GetPartnerDate() const { return partnerDate_; }
    // Sound records that were looked at, ours among them.
    uint64_t GetRecordCount() const { return recordCount_; }

private:
    // True when it made this transcoder step back.
    bool HearStatus(const common::LanStatus& status, const common::CalendarTime& now);
    // The partner counts as silent.
    bool IsOutdone(const common::LanStatus& status, int second);
    bool IsPartnerDue() const;
    bool SilenceReachedLimit(const common::CalendarTime& now);
    bool MoveStandbyState(int from, int to);

    const BroadcastSettings settings_;
    const int idleSeconds_;
    EngineState& state_;
    common::LanScrambler scrambler_;
    // Seconds of the day.
    int lastHeard_ = -1;
    int waitsSince_ = -1;
    int statusSecond_ = 0;
    // By its latest status.
    bool isOutdone_ = false;
    std::atomic<int> partnerDate_ = 0;
    std::atomic<uint64_t> recordCount_ = 0;
};

}  // namespace transcoder
