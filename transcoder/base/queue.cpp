#include "transcoder/base/queue.h"

#include "platform/process.h"

namespace transcoder {

using common::Bytes;
using common::MutableBytes;
using common::RingCheck;
using common::RingResult;

int QueueFailure::Note(const RingResult& result) {
    if (result.value < 0) {
        std::lock_guard lock(lock_);
        last_ = result;
    }
    return result.value;
}

MString QueueFailure::GetText() const {
    std::lock_guard lock(lock_);
    MString text;
    if (last_.value < 0)
        text.Format("%d %s-%d:%s", platform::ProcessId(), unit_, static_cast<int>(last_.failed),
                    last_.Message().c_str());
    return text;
}

int s_CBaseQueue::GetTotalSize() {
    if (!ring_.IsOpen()) return failure_.Note(RingResult::Failure(RingCheck::kNotInitialised));
    return static_cast<int>(ring_.GetBlockSize());
}

uint32_t* s_CBaseQueue::GetQueueBuffer() {
    if (!ring_.IsOpen()) failure_.Note(RingResult::Failure(RingCheck::kNotInitialised));
    return ring_.GetBlock();
}

int s_CLocalMtxQueue::Put(Bytes data, int millis) { return failure_.Note(queue_.Put({&data, 1}, millis)); }

int s_CLocalMtxQueue::Put2(Bytes part1, Bytes part2, int millis) {
    const Bytes parts[] = {part1, part2};
    return failure_.Note(queue_.Put(parts, millis));
}

int s_CLocalMtxQueue::Put3(Bytes part1, Bytes part2, Bytes part3, int millis) {
    const Bytes parts[] = {part1, part2, part3};
    return failure_.Note(queue_.Put(parts, millis));
}

int s_CLocalMtxQueue::Get(MutableBytes buffer, int millis) {
    return failure_.Note(queue_.Get({&buffer, 1}, millis));
}

int s_CLocalMtxQueue::Get2(MutableBytes& part1, MutableBytes& part2, int millis) {
    MutableBytes parts[] = {part1, part2};
    const int length = failure_.Note(queue_.Get(parts, millis));
    part1 = parts[0];
    part2 = parts[1];
    return length;
}

int s_CLocalMtxQueue::Get3(MutableBytes& part1, MutableBytes& part2, MutableBytes& part3, int millis) {
    MutableBytes parts[] = {part1, part2, part3};
    const int length = failure_.Note(queue_.Get(parts, millis));
    part1 = parts[0];
    part2 = parts[1];
    part3 = parts[2];
    return length;
}

}  // namespace transcoder
