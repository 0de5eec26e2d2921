#include "transcoder/base/queue.h"

#include "platform/process.h"

namespace transcoder {

using common::Bytes;
using common::MutableBytes;
using common::RingCheck;
using common::RingResult;

MString QueueFailure::GetText() const {
    const RingResult last = Get().result;
    MString text;
    if (last.value < 0)
        text.Format("%d %s-%d:%s", platform::ProcessId(), unit_, static_cast<int>(last.failed),
                    last.Message().c_str());
    return text;
}

uint32_t* s_CBaseQueue::GetQueueBuffer() {
    if (!ring_.IsOpen()) failure_.Note(RingResult::Failure(RingCheck::kNotInitialised));
    return ring_.GetBlock();
}

int s_CLocalMtxQueue::Put(Bytes data, int millis) { return failure_.Note(queue_.Put({&data, 1}, millis)); }

int s_CLocalMtxQueue::Put2(Bytes part1, Bytes part2, int millis) {
    return failure_.Note(queue_.PutParts(millis, part1, part2));
}

int s_CLocalMtxQueue::Put3(Bytes part1, Bytes part2, Bytes part3, int millis) {
    return failure_.Note(queue_.PutParts(millis, part1, part2, part3));
}

int s_CLocalMtxQueue::Get(MutableBytes buffer, int millis) {
    return failure_.Note(queue_.Get({&buffer, 1}, millis));
}

int s_CLocalMtxQueue::Get2(MutableBytes& part1, MutableBytes& part2, int millis) {
    return failure_.Note(queue_.GetParts(millis, part1, part2));
}

int s_CLocalMtxQueue::Get3(MutableBytes& part1, MutableBytes& part2, MutableBytes& part3, int millis) {
    return failure_.Note(queue_.GetParts(millis, part1, part2, part3));
}

}  // namespace transcoder
