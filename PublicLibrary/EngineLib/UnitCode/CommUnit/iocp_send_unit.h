// The sends of a server engine. What a link's socket doesn't take at once waits in the link's queue, and its
// loop sends it on. So bytes leave in the order of the calls, and each call's bytes whole or not at all. Any
// thread may call anything.
#pragma once

#include <array>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_state.h"

namespace engine {

class MIocpSendUnit {
public:
    explicit MIocpSendUnit(IocpState& state) : state_(state) {}

    // The length. kNoMemory when the link's queue has no room now, which it always has while it is empty;
    // kNoSuchLink; or the socket's failure, which ends the link.
    Result SendData(uint32_t number, common::Bytes data);
    // For the holder of the link's lock: sends what the socket takes of the queue. The bytes sent or a
    // failure.
    Result SendNext(IocpLink& link);

    Result CountFailedSend(uint32_t number, uint32_t retries);
    Result AddRetries(uint32_t number, uint32_t count);
    // Only a limit above the configured one counts.
    Result SetSendBufferSize(uint32_t number, uint32_t bytes);

    // Links by the sends that failed since the last call, in percent: none, few, some, many. All 0 without
    // thresholds.
    std::array<int, 4> Classify();

    uint32_t GetSendRate() { return sends_.GetRate(); }
    uint32_t GetRefusedRate() { return refused_.GetRate(); }

private:
    Result Refuse(Result reason);
    // Has the loop watch for room as long as something waits.
    void NoteWaiting(IocpLink& link, uint32_t sent);
    void LogRefusal(const IocpConnection& link) const;

    IocpState& state_;
    SharedRateMeter sends_;
    SharedRateMeter refused_;
};

}  // namespace engine
