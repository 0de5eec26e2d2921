#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_send_unit.h"

#include "PublicLibrary/EngineLib/UnitCode/socket.h"
#include "common/text.h"
#include "platform/files.h"

namespace engine {

Result MIocpSendUnit::Refuse(Result reason) {
    refused_.Count();
    return reason;
}

void MIocpSendUnit::LogRefusal(const IocpConnection& link) const {
    if (!state_.config.logsRefusedSends) return;
    const MDateTime now = MDateTime::Now();
    platform::AppendToFile(
        "./IOCPSndData.txt",
        common::Format("%d %d[SendData linkNo:%u] 发送失败错误号：0x%08X 内存限制[%u]已分[%u]\n",
                       now.GetDate8(), now.GetTime6(), link.info.link, static_cast<uint32_t>(kNoMemory),
                       link.info.sendLimit, link.waiting.GetBytes()));
}

Result MIocpSendUnit::SendData(uint32_t number, common::Bytes data) {
    sends_.Count();
    const LockedLink link(state_.links, number, "IOCP_Snd_snddt");
    if (!link || link->fate != LinkFate::kOpen) return Refuse(kNoSuchLink);

    const uint32_t waiting = link->waiting.GetBytes();
    const bool hasRoom = waiting == 0 || waiting + data.size() <= link->info.sendLimit;
    if (!hasRoom || !link->waiting.Append(state_.pool, data)) {
        LogRefusal((*link).connection);
        return Refuse(kNoMemory);
    }

    const auto length = static_cast<uint32_t>(data.size());
    ++link->times.sends;
    (waiting == 0 ? link->times.directBytes : link->times.queuedBytes) += length;
    if (waiting == 0)
        if (const Result sent = SendNext(*link); Failed(sent)) return Refuse(sent);
    return static_cast<Result>(length);
}

Result MIocpSendUnit::SendNext(IocpLink& link) {
    IocpConnection& connection = link.connection;
    Result total = 0;
    while (connection.waiting.GetBytes() > 0) {
        const Result sent = MSocket::Send(connection.socket, connection.waiting.Front());
        if (sent == platform::kWouldBlock) break;
        if (Failed(sent)) return sent;
        connection.waiting.Drop(sent);
        total += sent;
    }
    if (total > 0) connection.info.lastSend.Start();
    connection.info.bytesSent += total;
    state_.traffic.AddSent(total);
    NoteWaiting(link, total);
    return total;
}

void MIocpSendUnit::NoteWaiting(IocpLink& link, uint32_t sent) {
    IocpConnection& connection = link.connection;
    const bool wasWaiting = !connection.waitingSince.IsClear();
    const bool isWaiting = connection.waiting.GetBytes() > 0;
    if (wasWaiting) connection.times.bytesFromQueue += sent;
    if (isWaiting == wasWaiting) return;

    if (isWaiting) {
        connection.waitingSince.Start();
    } else {
        connection.times.AddWait(connection.waitingSince.GetElapsed());
        connection.waitingSince.Clear();
    }
    link.sweep->ready.Change(connection.socket, connection.info.link, true, isWaiting);
}

Result MIocpSendUnit::CountFailedSend(uint32_t number, uint32_t retries) {
    const LockedLink link(state_.links, number, "IOCP_Snd_stscnt");
    if (!link) return kNoSuchLink;
    link->info.retries += retries;
    if (++link->info.failedSends < state_.config.failedSendLimit) return kSuccess;
    link->fate = LinkFate::kClose;
    (*link).sweep->Ask();
    return kSuccess;
}

Result MIocpSendUnit::AddRetries(uint32_t number, uint32_t count) {
    const LockedLink link(state_.links, number, "IOCP_Snd_stctslr");
    if (!link) return kNoSuchLink;
    link->info.retries += count;
    return kSuccess;
}

Result MIocpSendUnit::SetSendBufferSize(uint32_t number, uint32_t bytes) {
    const LockedLink link(state_.links, number, "IOCP_Snd_setsbsz");
    if (!link || link->fate != LinkFate::kOpen) return kNoSuchLink;
    const uint32_t limit = RoundedUpToBlocks(bytes);
    if (limit > state_.config.SendLimitOfLink()) link->info.sendLimit = limit;
    return 0;
}

std::array<int, 4> MIocpSendUnit::Classify() {
    const int low = state_.config.lowFailureThreshold;
    const int high = state_.config.highFailureThreshold;
    std::array<int, 4> classes{};
    if (high == 0) return classes;

    int count = 0;
    for (IocpLink& link : state_.links.All()) {
        const MLocalSection lock(&link.section);
        if (link.connection.info.link == kNoLink) continue;
        const auto failed = static_cast<int>(
            link.connection.info.failedSends -
            std::exchange(link.connection.failedSendsBefore, link.connection.info.failedSends));
        ++classes[failed == 0 ? 0 : failed > high ? 3 : failed > low ? 2 : 1];
        ++count;
    }
    for (int& share : classes)
        if (count > 0) share = share * 100 / count;
    return classes;
}

}  // namespace engine
