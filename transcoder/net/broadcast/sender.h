// The sending side of the LAN broadcast: collects records, and sends them four at a time in the order in
// which they came, scrambled by the rule of the day on which they leave. Any thread may call any operation.
//
// Records are taken while there is a socket and sending is on: in hot standby that is whenever
// g_nStandbyState is not kStandbyListening, in the other modes while g_bBroadcastOn is set. Datagrams are
// counted in g_TrafficStats.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>

#include "common/wire/lan_scrambler.h"
#include "common/wire/lan_status.h"
#include "transcoder/market/source/engine_state.h"
#include "transcoder/net/broadcast/broadcast_settings.h"
#include "transcoder/net/broadcast/caster.h"

namespace transcoder {

using common::MarketFlag;

// How far a market has come; 0 for what is not known.
struct MarketProgress {
    // Of the quotes that its exchange-file driver read last.
    uint32_t fileDate = 0;
    uint32_t fileTime = 0;
    // The day that it was initialised for, and its current minute of the day.
    uint32_t date = 0;
    uint16_t minute = 0;
};

// What a status record asks of the engine.
class StatusSource {
public:
    virtual ~StatusSource() = default;

    // Called by whichever thread flushes, also from inside a market's update: it must wait for nobody. The
    // sender's lock is not held.
    virtual MarketProgress GetMarketProgress(int market) const = 0;
};

class LanSender {
public:
    // State and source must outlive it.
    LanSender(const BroadcastSettings& settings, EngineState& state, const StatusSource& source);

    // Takes the socket, open or not; with null nothing is sent any more. The one before is deleted when no
    // thread can reach it.
    void SetBroadcastCaster(std::unique_ptr<CCaster> caster);

    // Fills the head and leaves the body. The running number follows when the record is taken, so that
    // whoever hears the records can tell lost ones from those of a thread that had to wait.
    void BroadcastStamp(common::LanBroadcastRecord& record, uint8_t type);
    // True only when the record completed a block, and the socket has sent it.
    bool BroadcastRecord(const common::LanBroadcastRecord& record);

    // These leave at once. False when the record was not taken; what waits then stays.
    bool BroadcastStatus();
    bool BroadcastControl(const common::LanControl& control);
    bool BroadcastCodeNotice(const common::LanCodeNotice& notice);

    // Fills a begun block with status records and sends it, also while sending is off. False without a
    // socket.
    bool BroadcastFlush();

    // For the status records from now on.
    void SetMarketFlag(int market, MarketFlag flag) { marketFlags_[market] = flag; }

private:
    bool IsSending() const;
    bool IsOurs(const common::LanBroadcastRecord& record) const;
    common::LanStatus MakeStatus(uint16_t code) const;
    template <class Body>
    common::LanBroadcastRecord MakeRecord(uint8_t type, const Body& body);
    template <class Body>
    bool SendAtOnce(uint8_t type, const Body& body);

    // Under the lock, with a socket.
    bool Queue(const common::LanBroadcastRecord& record);
    bool SendBlock();

    const BroadcastSettings settings_;
    EngineState& state_;
    const StatusSource& source_;
    EngineState::PerMarket<MarketFlag> marketFlags_{};

    std::mutex lock_;
    std::unique_ptr<CCaster> caster_;
    common::LanScrambler scrambler_;
    uint32_t nextSequence_ = 0;
    common::BroadcastBlock block_{};
    size_t queued_ = 0;
    // Real ticks, of the first one.
    uint64_t queuedAt_ = 0;
};

}  // namespace transcoder
