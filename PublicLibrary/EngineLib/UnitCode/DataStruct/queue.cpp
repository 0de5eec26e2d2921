/*
 * Passes the results of a ring queue through failure_.Note on their way to the caller and turns
 * the failure noted last into a text. GetErrorText looks its check up in kCheckNumbers, where the
 * same check can have one number for each class. s_CLocalMtxQueue adds a sleep after a miss when
 * it works without events, and wakes the threads still inside when it is destroyed.
 */
#include "PublicLibrary/EngineLib/UnitCode/DataStruct/queue.h"

#include <algorithm>

namespace engine {

using common::RingCheck;
using common::RingResult;
using platform::LastRingFailure;

namespace {

// Every error text names the class that made the check and the check's number.
struct CheckNumbers {
    // In the text, base goes with the name s_CBaseQueue and local with s_CLocalMtxQueue.
    RingCheck check;
    int base;
    // 0 where s_CLocalMtxQueue leaves the check to the ring.
    int local = 0;
};

constexpr CheckNumbers kCheckNumbers[] = {
    {RingCheck::kNullBlock, 534},        {RingCheck::kBlockTooSmall, 539, 291},
    {RingCheck::kBlockTooLarge, 544},    {RingCheck::kNoMemory, 0, 299},
    {RingCheck::kNoMark, 578},           {RingCheck::kBlockPositions, 588},
    {RingCheck::kNotInitialised, 610},   {RingCheck::kClosed, 683, 354},
    {RingCheck::kReadArgument, 194},     {RingCheck::kReadClosed, 200, 388},
    {RingCheck::kReadPositions, 220},    {RingCheck::kRecordHead, 237},
    {RingCheck::kPartTable, 248},        {RingCheck::kPartSum, 285},
    {RingCheck::kReadBuffer, 268},       {RingCheck::kWriteArgument, 314},
    {RingCheck::kWriteClosed, 320, 482}, {RingCheck::kWritePart, 330},
    {RingCheck::kRecordTooLarge, 350},   {RingCheck::kWritePositions, 370},
    {RingCheck::kNoRoom, 377},
};
// The numbers of checks whose failure another operation has too.
constexpr int kMemoryCheck = 629;
constexpr int kPercentCheck = 709;

// A place noted with the failure goes first, then the local number, then the base. So kClosed
// without a place reads "s_CLocalMtxQueue.cpp-354:" from a local queue and "s_CBaseQueue.cpp-683:"
// from the other. A check that is not in the table gives an empty text.
MString TextOf(const LastRingFailure::Noted& failure, bool isLocal) {
    const auto* numbers = std::ranges::find(kCheckNumbers, failure.result.failed, &CheckNumbers::check);
    if (numbers == std::end(kCheckNumbers)) return {};
    const auto text = [&](const char* unit, int number) {
        return MString::FormatString("%s.cpp-%d:%s", unit, number, failure.result.Message().c_str());
    };
    if (failure.place != 0) return text("s_CBaseQueue", failure.place);
    if (isLocal && numbers->local != 0) return text("s_CLocalMtxQueue", numbers->local);
    return text("s_CBaseQueue", numbers->base);
}

// Hands the block through. One that is there notes nothing, so an earlier failure stays as it was.
uint32_t* NoteIfMissing(uint32_t* block, LastRingFailure& failure) {
    if (!block) failure.Note(RingResult::Failure(RingCheck::kNotInitialised), kMemoryCheck);
    return block;
}

}  // namespace

uint32_t* s_CBaseQueue::GetQueueMemory() { return NoteIfMissing(ring_.GetBlock(), failure_); }

int s_CBaseQueue::GetUsedPercent() { return failure_.Note(ring_.GetUsedPercent(), kPercentCheck); }

MString s_CBaseQueue::GetErrorText() const { return TextOf(failure_.Get(), false); }

// A thread whose wait has ended still has its failure to note.
s_CLocalMtxQueue::~s_CLocalMtxQueue() {
    // Done in the destructor's body, while the members still exist for the threads woken here.
    visitors_.SeeOut([this] { WakeAll(); });
}

int s_CLocalMtxQueue::Create(uint32_t dataSize, bool useEvents) {
    const int result = failure_.Note(queue_.Create(dataSize));
    // Set on success alone: a failed Create leaves the way of waiting as it was.
    if (result == 0) usesEvents_ = useEvents;
    return result;
}

int s_CLocalMtxQueue::Clear() { return failure_.Note(queue_.Clear()); }

int s_CLocalMtxQueue::Conclude(const RingResult& result, int millis) {
    constexpr int kLongestSleepMillis = 200;
    const bool isMiss = result.value == 0 || result.value == common::kRingNoRoom;
    // Keeps a caller that polls without events from spinning. It sleeps 50 for millis of 50, 200
    // for 1000 or a negative value, and not at all for 0; the miss is then returned without
    // another try.
    if (isMiss && millis != 0 && !usesEvents_)
        platform::SleepReal(millis < 0 ? kLongestSleepMillis : std::min(millis, kLongestSleepMillis));
    return failure_.Note(result);
}

uint32_t* s_CLocalMtxQueue::GetQueueMemory() { return NoteIfMissing(queue_.GetBlock(), failure_); }

int s_CLocalMtxQueue::GetUsedPercent() { return failure_.Note(queue_.GetUsedPercent(), kPercentCheck); }

MString s_CLocalMtxQueue::GetErrorText() const { return TextOf(failure_.Get(), true); }

}  // namespace engine
