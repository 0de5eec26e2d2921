// What a spare transcoder makes of the LAN broadcast: it takes over when its partner has been silent for
// CheckTimeout within the hours of a market, and steps back when the partner's status is heard again. That is
// for partners with a data tree of their own. Those on ours tell all that there is to know in the markets'
// locks, and here they count as silent. Moves the work-mode words of the engine; never sets the clock. Fed by
// one thread; any may ask the two questions.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

#include "common/wire/lan_scrambler.h"
#include "common/wire/lan_status.h"
#include "transcoder/market/source/engine_state.h"
#include "transcoder/net/broadcast/broadcast_settings.h"

namespace transcoder {

class PartnerWatch {
public:
    // Whether the sender of a status works on our data tree. Asked until it is known to.
    using IsOnOurTree = std::function<bool(const common::LanStatus&)>;

    PartnerWatch(const BroadcastSettings& settings, EngineState& state, IsOnOurTree isOnOurTree);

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
    bool SharesTree(const common::LanStatus& status);
    bool IsPartnerDue() const;
    bool SilenceReachedLimit(const common::CalendarTime& now);
    bool MoveStandbyState(int from, int to);

    const BroadcastSettings settings_;
    const int idleSeconds_;
    EngineState& state_;
    const IsOnOurTree isOnOurTree_;
    common::LanScrambler scrambler_;
    // Seconds of the day.
    int lastHeard_ = -1;
    int statusSecond_ = 0;
    // The partner that was heard last.
    uint32_t knownStamp_ = 0;
    bool sharesTree_ = false;
    std::atomic<int> partnerDate_ = 0;
    std::atomic<uint64_t> recordCount_ = 0;
};

}  // namespace transcoder
