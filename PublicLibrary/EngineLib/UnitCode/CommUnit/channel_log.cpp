#include "PublicLibrary/EngineLib/UnitCode/CommUnit/channel_log.h"

#include <algorithm>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/log_file.h"
#include "PublicLibrary/EngineLib/UnitCode/socket.h"
#include "common/text.h"

namespace engine {

namespace {

constexpr size_t kLeastRoom = 128;
constexpr size_t kFullPercent = 70;

std::string TimeText(MDateTime time) { return common::Format("%08d %06d", time.GetDate8(), time.GetTime6()); }

}  // namespace

void SendTimes::AddWait(uint32_t millis) {
    const auto wait = static_cast<uint16_t>(std::min<uint32_t>(millis, UINT16_MAX));
    totalMillis += millis;
    maxMillis = std::max(maxMillis, wait);
    minMillis = minMillis == 0 ? wait : std::min(minMillis, wait);
}

MString IocpChannelRecord::Line() const {
    const MDateTime end = std::max(started, closed);
    const uint32_t sendSeconds = times.totalMillis / 1000;
    const uint32_t sendRate = sendSeconds == 0 ? 0 : link.bytesSent / sendSeconds;
    return common::Format(
        "%u|%u|%s|%u|%s|%s|%d|%u|%u|%u|%u|%u|%u|%u|%u|%d|%u|%u|%u|%u|%u|%u|%u|%u\n", link.link,
        link.listeningPort, MSocket::AddressToText(link.peer.address).GetBuffer(), link.peer.port,
        TimeText(started).c_str(), TimeText(end).c_str(), end.Diff(started), link.failedSends, link.retries,
        link.bytesReceived, link.bytesSent, secondsSinceReceive, secondsSinceSend, secondsSinceRequest,
        hostData, isClosedByPeer ? 0 : 1, times.sends, times.queuedBytes, times.directBytes,
        times.bytesFromQueue, times.totalMillis, sendRate, times.maxMillis, times.minMillis);
}

void ChannelLog::Start(const IocpServerConfig& config) {
    logFolder_ = config.logFolder;
    room_ = config.keepsChannelLog ? std::max<size_t>(kLeastRoom, config.maxLinks / 2) : 0;
    records_.clear();
}

void ChannelLog::Add(const IocpChannelRecord& record) {
    {
        const std::lock_guard lock(mutex_);
        if (records_.size() < room_) records_.push_back(record);
        if (records_.size() * 100 <= room_ * kFullPercent) return;
    }
    Write();
}

void ChannelLog::Write() {
    const std::unique_lock writing(writing_, std::try_to_lock);
    if (!writing) return;
    std::vector<IocpChannelRecord> written;
    {
        const std::lock_guard lock(mutex_);
        written = records_;
    }
    if (written.empty()) return;

    std::string lines;
    for (const IocpChannelRecord& record : written) lines += record.Line();
    const MString name = MString::FormatString("%d.log", MDateTime::Now().GetDate8());
    if (Failed(AppendToLog(logFolder_ + "/logs/ChnnlMsg/", name, lines))) return;
    const std::lock_guard lock(mutex_);
    records_.erase(records_.begin(), records_.begin() + static_cast<ptrdiff_t>(written.size()));
}

}  // namespace engine
