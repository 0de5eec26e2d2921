// A TCP server for the frames of the relay protocol (common/wire/frames.h). The drivers have none; the
// sample's relay server is one. Its threads accept, receive and send; the host takes what has come, one thing
// after the other, and answers:
//
//     MSrvCommIocp server;
//     server.Init({.maxLinks = 100, .linkTimeoutSeconds = 60, .requestQueueBytes = 1 << 20});
//     server.CreateListener(port);
//     std::array<uint8_t, common::kFrameBufferSize> payload;
//     IocpRequestHeader message;
//     while (!platform::StopRequested()) {
//         const Result length = server.GetMessage(message, payload);
//         if (Failed(length)) continue;  // nothing for half a second
//         if (message.kind != IocpMessageKind::kRequest) continue;  // a link began or ended
//         const PacketFields fields{message.flag, message.type1, message.type2, message.code};
//         server.SendResponse(message.link, fields, Answer(message, payload, length));
//     }
//
// SendPush sends what nobody asked for. Payloads have common::kMaxFrameBody bytes at most. The thread of this
// loop ends before the server does.
//
// Any thread may call anything, but not beside Init. After a Stop there are no links. A class derived from
// this one calls Stop in its destructor.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_listen_unit.h"
#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_recv_unit.h"
#include "PublicLibrary/EngineLib/UnitCode/CommUnit/minute_counter.h"

namespace engine {

class MSrvCommIocp {
public:
    MSrvCommIocp() = default;
    virtual ~MSrvCommIocp() { Stop(); }
    MSrvCommIocp(const MSrvCommIocp&) = delete;
    MSrvCommIocp& operator=(const MSrvCommIocp&) = delete;

    // Stops what ran before, and starts without a port.
    Result Init(const IocpServerConfig& config);
    // On every local address; 64 ports at most. The port, which the system chooses for 0, or a failure.
    Result CreateListener(uint16_t port) { return listeners_.AddListener(port, state_.config.listenBacklog); }
    // Asks all threads to end, those in GetMessage too, without waiting for them.
    void PrepareStop();
    void Stop();

    // Waits half a second. The length of a request, cut to the buffer; 0 for the beginning or the end of a
    // link; kLoopbufEmpty when nothing came for the host; at once kNotInitialised when the server doesn't
    // run. The tick is that of the request's arrival, in microseconds.
    Result GetMessage(IocpRequestHeader& header, common::MutableBytes buffer, uint64_t* tick = nullptr);

    // 1, or a failure after which nothing was sent: kSendTimeout when the link's queue stayed full at all
    // attempts, kNoSuchLink when the link has ended. The number of attempts is the configured one for 0.
    Result SendResponse(uint32_t link, const PacketFields& fields, common::Bytes payload);
    // Without retry there is one attempt.
    Result SendPush(uint32_t link, PacketFields fields, common::Bytes payload, bool retry);
    // A result with bit 15 set tells the error.
    Result SendError(uint32_t link, PacketFields fields, common::Bytes payload = {});
    // Without a frame, whatever the length.
    Result SendRaw(uint32_t link, common::Bytes data, int attempts = 0);
    // Tries once: the length, 0 while another thread works on the link, or kSendTimeout.
    Result SendRawNoWait(uint32_t link, common::Bytes data);

    // All below that take a link give kNoSuchLink when it has ended.
    // Soft: behind all that was sent so far.
    Result CloseLink(uint32_t link, bool soft) { return receiver_.CloseLink(link, soft); }
    Result IsLinkAvailable(uint32_t link);
    Result GetLinkInfo(uint32_t link, IocpLinkInfo& info);
    Result GetLinkInfoBySlot(uint32_t slot, IocpLinkInfo& info);
    // A number of the host's own, which comes with each of the link's messages.
    Result GetLinkData(uint32_t link, uint32_t& data);
    Result SetLinkData(uint32_t link, uint32_t data);
    Result SetSendBufferSize(uint32_t link, uint32_t bytes) { return sender_.SetSendBufferSize(link, bytes); }
    Result GetSendBufferState(uint32_t link, uint32_t& limit, uint32_t& free);

    // Keep-alives are answered unless this is off.
    void SetKeepAliveAnswer(bool isOn) { answersKeepAlive_ = isOn; }
    // Packed requests then come with the head of their frame.
    void SetWholeFrames(bool isOn) { receiver_.givesWholeFrames = isOn; }
    // Three numbers of the host for those who ask for the server's state.
    void SetServerInfo(uint16_t first, uint16_t second, uint16_t third);
    // The host's measure of its work on a request; its mean goes to them too.
    void AddRequestTime(uint32_t time);
    uint32_t GetAverageRequestTime();

    IocpCommStat GetCommStat();
    uint32_t GetRequestCount() { return state_.requests.GetCount(); }
    // Shares of the links in percent: whose sends never failed since the last call, failed seldom, more than
    // the low threshold, more than the high one.
    std::array<int, 4> ClassifyActivity() { return sender_.Classify(); }
    SendCounters& GetSendCounters() { return sendCounters_; }
    // Null when they are not counted.
    SendCounters* GetLinkSendCounters(uint32_t link);
    // What today's payloads took on the wire, in percent of their plain size; 0 before the first.
    int GetCompressRatio(uint64_t* plainBytes = nullptr);
    uint32_t GetFreeBlockCount() const { return state_.pool.GetFreeCount(); }
    std::vector<IocpMemoryUse> GetMemoryUse();

    // Counts from here; each WriteTrafficLog then takes a sample. Both from one thread at a time.
    void ResetTraffic() { state_.traffic.Reset(); }
    void WriteTrafficLog() { state_.traffic.Sample(state_.config.logFolder); }

protected:
    // Called before each response and push is framed. A length above 0 is that of the payload written to the
    // buffer, which goes out in place of this one, uncompressed.
    virtual Result ConvertPayload(uint32_t /*link*/, const PacketFields& /*fields*/,
                                  common::Bytes /*payload*/, common::MutableBytes /*converted*/) {
        return -1;
    }
    // Gets what the engine's threads have to report.
    virtual void Print(const MString& title, const MString& text);

private:
    struct SentToday {
        int32_t date = 0;
        uint64_t plainBytes = 0;
        uint64_t frameBytes = 0;
    };

    void CheckMemory(const char* operation) const { LogDamage(headGuard_, endGuard_, operation); }
    Result StartUnits();

    void AnswerItself(const IocpRequestHeader& header, common::Bytes payload);
    std::vector<uint8_t> TimeReply(common::Bytes payload) const;
    std::vector<uint8_t> StatusReply(common::Bytes payload);

    Result SendConverted(uint32_t link, PacketFields fields, common::Bytes payload, int attempts);
    Result SendFrame(uint32_t link, const PacketFields& fields, common::Bytes payload, int attempts);
    Result Deliver(uint32_t link, common::Bytes data, int attempts);
    Result GiveUp(uint32_t link, uint32_t retries);
    void CountSent(size_t payloadBytes, size_t frameBytes);
    void Count(uint32_t link, MMinuteCounter SendCounters::*counter);

    volatile uint16_t headGuard_ = kHeadGuard;
    IocpState state_;
    std::atomic<bool> answersKeepAlive_ = true;
    SendCounters sendCounters_;
    std::vector<std::unique_ptr<SendCounters>> linkCounters_;

    std::mutex mutex_;
    SentToday sentToday_;
    std::array<uint16_t, 3> serverInfo_{};
    uint64_t requestTimes_ = 0;
    uint32_t requestTimeCount_ = 0;

    MIocpSendUnit sender_{state_};
    MIocpRecvUnit receiver_{state_, sender_};
    MIocpListenUnit listeners_;
    volatile uint16_t endGuard_ = kTailGuard;
};

}  // namespace engine
