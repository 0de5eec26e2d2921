#include "PublicLibrary/EngineLib/UnitCode/CommUnit/srv_comm_iocp.h"

#include "platform/clock.h"
#include "platform/console.h"

namespace engine {

using common::Bytes;
using common::MutableBytes;

namespace {

constexpr int kRetryMillis = 50;
// While the host is behind by this share of its queue, each new link waits so long.
constexpr uint32_t kBusyPercent = 2;
constexpr int kBusyMillis = 20;
constexpr uint16_t kRefusal = 0xFFFF;

#pragma pack(push, 1)
struct TimeRecord {
    uint32_t date;
    uint32_t time;
};
struct StatusRecord {
    uint32_t averageRequestTime;
    uint8_t kind = 70;
    uint16_t firstInfo;
    uint16_t secondInfo;
    uint8_t linksPercent;
    uint16_t thirdInfo;
    uint8_t reserved[8]{};
};
#pragma pack(pop)
static_assert(sizeof(TimeRecord) == 8 && sizeof(StatusRecord) == 20);

std::vector<uint8_t> Joined(Bytes first, Bytes second) {
    std::vector<uint8_t> joined(first.size() + second.size());
    std::ranges::copy(second, std::ranges::copy(first, joined.begin()).out);
    return joined;
}

}  // namespace

Result MSrvCommIocp::Init(const IocpServerConfig& config) {
    Stop();
    state_.config = config.Corrected();
    state_.pool.Init();
    state_.channelLog.Start(state_.config);
    sendCounters_.Reset();
    linkCounters_.clear();
    if (config.countsSendsOfEachLink)
        for (uint16_t i = 0; i < state_.config.maxLinks; ++i)
            linkCounters_.push_back(std::make_unique<SendCounters>());

    const Result started = StartUnits();
    if (Failed(started)) Stop();
    return started;
}

Result MSrvCommIocp::StartUnits() {
    Result result = state_.links.Create(state_.config.maxLinks);
    if (!Failed(result)) result = state_.requests.Create(state_.config.requestQueueBytes);
    if (!Failed(result))
        result = receiver_.Start([this](const MString& title, const MString& text) { Print(title, text); });
    if (Failed(result)) return result;
    return listeners_.Start([this](SocketHandle socket, uint16_t port, const platform::SocketAddress& peer) {
        // Those who connect without end would fill the queue, and the requests of all others be lost.
        if (state_.requests.GetUsedPercent() >= kBusyPercent) platform::SleepReal(kBusyMillis);
        const Result link = receiver_.AddLink(socket, port, peer);
        SendCounters* const counters = Failed(link) ? nullptr : GetLinkSendCounters(link);
        if (counters) counters->Reset();
    });
}

void MSrvCommIocp::PrepareStop() {
    listeners_.RequestStop();
    receiver_.RequestStop();
    state_.requests.Close();
}

void MSrvCommIocp::Stop() {
    PrepareStop();
    listeners_.Stop();
    receiver_.Stop();
    state_.channelLog.Write();
    state_.pool.Destroy();
}

Result MSrvCommIocp::GetMessage(IocpRequestHeader& header, MutableBytes buffer, uint64_t* tick) {
    CheckMemory("IOCP_sltlkmsg");
    std::array<uint8_t, common::kFrameBufferSize> room;
    MutableBytes payload = room;
    uint64_t arrival = 0;
    if (const Result taken = state_.requests.Get(header, payload, arrival); Failed(taken)) return taken;
    if (header.kind != IocpMessageKind::kRequest) return 0;
    if (IsForEngine(header.flag, header.type1, header.type2)) {
        AnswerItself(header, payload);
        return kLoopbufEmpty;
    }

    payload = payload.first(std::min(payload.size(), buffer.size()));
    std::ranges::copy(payload, buffer.begin());
    header.length = static_cast<uint16_t>(payload.size());
    if (tick) *tick = arrival;
    return header.length;
}

// With one attempt each: a peer that doesn't read must not hold up the host.
void MSrvCommIocp::AnswerItself(const IocpRequestHeader& header, Bytes payload) {
    PacketFields fields{.flag = header.flag, .code = header.code};
    if (header.type2 == kKeepAliveRequest) {
        fields.compress = false;
        if (answersKeepAlive_) SendPush(header.link, fields, payload, false);
        return;
    }

    const bool isTime = header.type2 == kTimeRequest;
    const std::vector<uint8_t> reply = isTime ? TimeReply(payload) : StatusReply(payload);
    const bool isRefused =
        (isTime && payload.size() < sizeof(TimeRecord)) || reply.size() > common::kMaxFrameBody;
    // The answer with the time has no type.
    if (isRefused || !isTime) fields.type2 = header.type2;
    fields.result = isRefused ? kRefusal : 0;
    SendPush(header.link, fields, isRefused ? Bytes() : reply, false);
}

std::vector<uint8_t> MSrvCommIocp::TimeReply(Bytes payload) const {
    const MDateTime now = MDateTime::Now();
    const TimeRecord time{static_cast<uint32_t>(now.GetDate8()), static_cast<uint32_t>(now.GetTime6())};
    return Joined(payload, common::RecordBytes(time));
}

std::vector<uint8_t> MSrvCommIocp::StatusReply(Bytes payload) {
    const uint32_t averageTime = GetAverageRequestTime();
    const std::lock_guard lock(mutex_);
    const StatusRecord status{.averageRequestTime = averageTime,
                              .firstInfo = serverInfo_[0],
                              .secondInfo = serverInfo_[1],
                              .linksPercent = state_.links.GetUsedPercent(),
                              .thirdInfo = serverInfo_[2]};
    return Joined(common::RecordBytes(status), payload);
}

Result MSrvCommIocp::SendResponse(uint32_t link, const PacketFields& fields, Bytes payload) {
    CheckMemory("IOCP_sndresp");
    return SendConverted(link, fields, payload, state_.config.sendRetries);
}

Result MSrvCommIocp::SendPush(uint32_t link, PacketFields fields, Bytes payload, bool retry) {
    CheckMemory("IOCP_sndsrvp");
    fields.major = 1;
    fields.minor = 0;
    return SendConverted(link, fields, payload, retry ? state_.config.sendRetries : 1);
}

Result MSrvCommIocp::SendError(uint32_t link, PacketFields fields, Bytes payload) {
    CheckMemory("IOCP_snderr");
    fields.major = 1;
    fields.minor = 0;
    fields.compress = false;
    return SendFrame(link, fields, payload, state_.config.sendRetries);
}

Result MSrvCommIocp::SendConverted(uint32_t link, PacketFields fields, Bytes payload, int attempts) {
    std::array<uint8_t, common::kFrameBufferSize> buffer;
    fields.converted = false;
    if (payload.size() < state_.config.compressionThreshold) fields.compress = false;
    const Result length = ConvertPayload(link, fields, payload, buffer);
    if (length <= 0) return SendFrame(link, fields, payload, attempts);
    fields.converted = true;
    fields.compress = false;
    return SendFrame(link, fields, Bytes(buffer).first(length), attempts);
}

Result MSrvCommIocp::SendFrame(uint32_t link, const PacketFields& fields, Bytes payload, int attempts) {
    std::array<uint8_t, common::kFrameBufferSize> frame;
    const Result size = EncodePacket(fields, payload, frame);
    if (Failed(size)) return size;
    CountSent(payload.size(), size);
    return Deliver(link, Bytes(frame).first(size), attempts);
}

Result MSrvCommIocp::SendRaw(uint32_t link, Bytes data, int attempts) {
    CheckMemory("IOCP_sndtb");
    return Deliver(link, data, attempts > 0 ? attempts : state_.config.sendRetries);
}

Result MSrvCommIocp::SendRawNoWait(uint32_t link, Bytes data) {
    IocpLink* const slot = state_.links.FindSlot(link);
    MLocalSection lock;
    if (slot && !lock.TryAttach(&slot->section)) return 0;
    const Result sent = sender_.SendData(link, data);
    return Failed(sent) ? GiveUp(link, 0) : sent;
}

Result MSrvCommIocp::Deliver(uint32_t link, Bytes data, int attempts) {
    for (int retries = 0;;) {
        const Result sent = sender_.SendData(link, data);
        if (!Failed(sent)) {
            if (retries > 0) sender_.AddRetries(link, retries);
            return kSuccess;
        }
        if (sent != kNoMemory) {
            Count(link, &SendCounters::errors);
            return sent;
        }
        Count(link, &SendCounters::retries);
        if (++retries >= attempts || !platform::SleepReal(kRetryMillis)) return GiveUp(link, retries);
    }
}

Result MSrvCommIocp::GiveUp(uint32_t link, uint32_t retries) {
    sender_.CountFailedSend(link, retries);
    Count(link, &SendCounters::failures);
    return kSendTimeout;
}

void MSrvCommIocp::Count(uint32_t link, MMinuteCounter SendCounters::*counter) {
    (sendCounters_.*counter).Add();
    if (SendCounters* const counters = GetLinkSendCounters(link)) (counters->*counter).Add();
}

SendCounters* MSrvCommIocp::GetLinkSendCounters(uint32_t link) {
    const uint16_t slot = link & UINT16_MAX;
    return slot < linkCounters_.size() ? linkCounters_[slot].get() : nullptr;
}

void MSrvCommIocp::CountSent(size_t payloadBytes, size_t frameBytes) {
    const int32_t date = platform::WallTime().Date8();
    const std::lock_guard lock(mutex_);
    if (sentToday_.date != date) sentToday_ = {.date = date};
    sentToday_.plainBytes += payloadBytes + sizeof(common::PackedFrame);
    sentToday_.frameBytes += frameBytes;
}

int MSrvCommIocp::GetCompressRatio(uint64_t* plainBytes) {
    const std::lock_guard lock(mutex_);
    if (plainBytes) *plainBytes = sentToday_.plainBytes;
    return sentToday_.plainBytes == 0 ? 0
                                      : static_cast<int>(sentToday_.frameBytes * 100 / sentToday_.plainBytes);
}

Result MSrvCommIocp::IsLinkAvailable(uint32_t link) {
    return LockedLink(state_.links, link, "IOCP_isAvl") ? 0 : kNoSuchLink;
}

Result MSrvCommIocp::GetLinkInfo(uint32_t link, IocpLinkInfo& info) {
    const LockedLink locked(state_.links, link, "IOCP_getlki");
    if (!locked) return kNoSuchLink;
    info = locked->info;
    info.waitingBytes = locked->waiting.GetBytes();
    return kSuccess;
}

Result MSrvCommIocp::GetLinkInfoBySlot(uint32_t slot, IocpLinkInfo& info) {
    if (slot >= state_.links.GetCount()) return kNoSuchLink;
    IocpLink& link = state_.links.All()[slot];
    const MLocalSection lock(&link.section);
    return GetLinkInfo(link.connection.info.link, info);
}

Result MSrvCommIocp::GetLinkData(uint32_t link, uint32_t& data) {
    const LockedLink locked(state_.links, link, "IOCP_getaddd");
    if (!locked) return kNoSuchLink;
    data = locked->hostData;
    return kSuccess;
}

Result MSrvCommIocp::SetLinkData(uint32_t link, uint32_t data) {
    const LockedLink locked(state_.links, link, "IOCP_setaddd");
    if (!locked) return kNoSuchLink;
    locked->hostData = data;
    return kSuccess;
}

Result MSrvCommIocp::GetSendBufferState(uint32_t link, uint32_t& limit, uint32_t& free) {
    IocpLinkInfo info;
    if (const Result found = GetLinkInfo(link, info); Failed(found)) return found;
    limit = info.sendLimit;
    free = limit - std::min(limit, info.waitingBytes);
    return kSuccess;
}

void MSrvCommIocp::SetServerInfo(uint16_t first, uint16_t second, uint16_t third) {
    const std::lock_guard lock(mutex_);
    serverInfo_ = {first, second, third};
}

void MSrvCommIocp::AddRequestTime(uint32_t time) {
    const std::lock_guard lock(mutex_);
    requestTimes_ += time;
    ++requestTimeCount_;
}

uint32_t MSrvCommIocp::GetAverageRequestTime() {
    const std::lock_guard lock(mutex_);
    return requestTimeCount_ == 0 ? 0 : static_cast<uint32_t>(requestTimes_ / requestTimeCount_);
}

IocpCommStat MSrvCommIocp::GetCommStat() {
    return {.maxLinks = state_.links.GetCount(),
            .links = state_.links.GetUsedCount(),
            .peakLinks = state_.links.GetPeakCount(),
            .requestQueuePercent = state_.requests.GetUsedPercent(),
            .requestRate = state_.requests.GetRequestRate(),
            .lostRequestRate = state_.requests.GetLostRate(),
            .sendRate = sender_.GetSendRate(),
            .refusedSendRate = sender_.GetRefusedRate()};
}

std::vector<IocpMemoryUse> MSrvCommIocp::GetMemoryUse() {
    const auto linkBytes = static_cast<uint32_t>(state_.links.GetCount() * sizeof(IocpLink));
    const uint32_t queueBytes = state_.requests.GetQueueBytes();
    const uint32_t poolBytes =
        state_.pool.GetChunkCount() * MBlockPool::kChunkBlocks * MBlockPool::kBlockBytes;
    return {{"IocpRcv资源", linkBytes, linkBytes},
            {"IocpReq队列", queueBytes, queueBytes},
            {"IocpSnd缓冲区", poolBytes, state_.pool.GetUsedCount() * MBlockPool::kBlockBytes},
            {"SrvIocp管理", sizeof(*this), sizeof(*this)}};
}

void MSrvCommIocp::Print(const MString& title, const MString& text) {
    platform::Print(
        std::string_view(MString::FormatString("<%s>%s\r\n", title.GetBuffer(), text.GetBuffer())));
}

}  // namespace engine
