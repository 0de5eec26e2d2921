#include "transcoder/net/broadcast/sender.h"

#include "common/datatree/name_table.h"
#include "platform/clock.h"

namespace transcoder {

using common::LanBroadcastRecord;

LanSender::LanSender(const BroadcastSettings& settings, EngineState& state, const StatusSource& source)
    : settings_(settings),
      state_(state),
      source_(source),
      scrambler_(settings.BroadcastKey, platform::WallTime()) {}

void LanSender::SetBroadcastCaster(std::unique_ptr<CCaster> caster) {
    const std::scoped_lock hold(lock_);
    caster_.swap(caster);
}

void LanSender::BroadcastStamp(LanBroadcastRecord& record, uint8_t type) {
    // China time is whole hours away from the clock's.
    constexpr int kHourSeconds = 3600;
    record.time = static_cast<uint16_t>(platform::WallSeconds() % kHourSeconds);
    record.type = type;
}

bool LanSender::BroadcastRecord(const LanBroadcastRecord& record) {
    if (!IsSending() || !IsOurs(record)) return false;
    const std::scoped_lock hold(lock_);
    return caster_ && Queue(record);
}

template <class Body>
LanBroadcastRecord LanSender::MakeRecord(uint8_t type, const Body& body) {
    LanBroadcastRecord record{};
    BroadcastStamp(record, type);
    record.SetBody(body);
    return record;
}

template <class Body>
bool LanSender::SendAtOnce(uint8_t type, const Body& body) {
    if (!IsSending()) return false;
    BroadcastRecord(MakeRecord(type, body));
    return BroadcastFlush();
}

bool LanSender::BroadcastStatus() {
    const bool single = settings_.MDXMODE == WorkMode::kSingle;
    return SendAtOnce(common::kLanStatus,
                      MakeStatus(single ? common::kLanSingleSender : common::kLanSpareSender));
}

bool LanSender::BroadcastControl(const common::LanControl& control) {
    return SendAtOnce(common::kLanControl, control);
}

bool LanSender::BroadcastCodeNotice(const common::LanCodeNotice& notice) {
    return SendAtOnce(common::kLanCodeNotice, notice);
}

bool LanSender::BroadcastFlush() {
    // Asks the engine, so before the lock.
    const common::LanStatus filler = MakeStatus(common::kLanSpareSender);
    const std::scoped_lock hold(lock_);
    if (!caster_) return false;
    while (queued_ > 0) Queue(MakeRecord(common::kLanStatus, filler));
    return true;
}

bool LanSender::IsSending() const {
    // The markets turn a take-over down by the state alone, which must silence us in the same instant.
    if (settings_.MDXMODE == WorkMode::kHotStandby) return state_.g_nStandbyState != kStandbyListening;
    return state_.g_bBroadcastOn;
}

// Another transcoder sends the quotes of its markets.
bool LanSender::IsOurs(const LanBroadcastRecord& record) const {
    const int market = common::MarketOfKind(record.type);
    return market < 0 || market >= common::kMarketCount || !state_.standsBy[market];
}

common::LanStatus LanSender::MakeStatus(uint16_t code) const {
    const common::CalendarTime clock = common::TimeOfSeconds(state_.tradingClock);
    common::LanStatus status{};
    status.date = clock.Date8();
    status.time = static_cast<uint16_t>(clock.Hhmm());
    status.second = static_cast<uint16_t>(clock.second);
    status.customerNumber = settings_.CustomerNumber;
    status.runStamp = settings_.RunStamp;
    status.code = code;
    status.marketCount = static_cast<uint16_t>(settings_.marketCount);
    for (int market = 0; market < settings_.marketCount; ++market) {
        const MarketProgress progress = source_.GetMarketProgress(market);
        status.sourceLevels[market] = static_cast<uint8_t>(state_.g_nSourceLevel[market]);
        status.fileDates[market] = progress.fileDate;
        status.fileTimes[market] = progress.fileTime;
        status.marketDates[market] = progress.date;
        status.marketMinutes[market] = progress.minute;
        status.marketFlags[market] = marketFlags_[market];
    }
    return status;
}

bool LanSender::Queue(const LanBroadcastRecord& record) {
    // This program stood still, and another transcoder may have told newer quotes.
    const uint64_t now = platform::TickMillis();
    if (queued_ > 0 && now - queuedAt_ > common::kMinuteMillis) queued_ = 0;
    if (queued_ == 0) queuedAt_ = now;
    block_[queued_] = record;
    block_[queued_++].sequence = nextSequence_++;
    if (queued_ < block_.size()) return false;
    queued_ = 0;
    return SendBlock();
}

bool LanSender::SendBlock() {
    const int64_t now = platform::WallSeconds();
    if (!scrambler_.Covers(now)) scrambler_ = {settings_.BroadcastKey, common::TimeOfSeconds(now)};
    for (LanBroadcastRecord& record : block_) scrambler_.ScrambleRecord(record);

    const bool sent = caster_->Send(common::RecordBytes(block_));
    ++state_.g_TrafficStats.packetsSent;
    if (!sent) ++state_.g_TrafficStats.packetErrors;
    return sent;
}

}  // namespace transcoder
