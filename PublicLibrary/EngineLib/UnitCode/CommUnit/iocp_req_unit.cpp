#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_req_unit.h"

#include <algorithm>

#include "platform/clock.h"

namespace engine {

namespace {

constexpr int kEventWaitMillis = 1000;
constexpr int kGetWaitMillis = 500;

struct Message {
    IocpRequestHeader header;
    uint64_t tick = 0;
};

}  // namespace

Result MIocpReqUnit::Create(uint32_t queueBytes) {
    return queue_.Create(queueBytes, true) < 0 ? kNoMemory : kSuccess;
}

Result MIocpReqUnit::PutRequest(const IocpRequestHeader& header, common::Bytes payload) {
    requests_.Count();
    const Message message{header, platform::TickMicros()};
    const common::Bytes head = common::RecordBytes(message);
    const int length = payload.empty() ? queue_.Put(head, 0) : queue_.Put2(head, payload, 0);
    if (length > 0) return kSuccess;
    lost_.Count();
    return kRequestLost;
}

void MIocpReqUnit::PutEvent(const IocpRequestHeader& header) {
    const Message message{header};
    queue_.Put(common::RecordBytes(message), kEventWaitMillis);
}

Result MIocpReqUnit::Get(IocpRequestHeader& header, common::MutableBytes& payload, uint64_t& tick) {
    Message message;
    common::MutableBytes head = common::MutableRecordBytes(message);
    const int length = queue_.Get2(head, payload, kGetWaitMillis);
    if (length <= 0) return length == common::kRingClosed ? kNotInitialised : kLoopbufEmpty;
    header = message.header;
    tick = message.tick;
    return kSuccess;
}

uint32_t MIocpReqUnit::GetUsedPercent() {
    const int percent = queue_.GetUsedPercent();
    return percent < 0 ? 100 : static_cast<uint32_t>(percent);
}

uint32_t MIocpReqUnit::GetQueueBytes() { return static_cast<uint32_t>(std::max(0, queue_.GetTotalSize())); }

}  // namespace engine
