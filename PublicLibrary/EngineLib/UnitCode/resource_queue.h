// Hands out the numbers from 0 on, and again those that were put back, the longest unused one first.
#pragma once

#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "PublicLibrary/EngineLib/UnitCode/loop_buffer.h"

namespace engine {

// For one thread at a time.
class MResourceQueueSt {
public:
    // From 1 to 65536 numbers, all of them in the queue.
    Result Create(uint32_t count);
    void Clear();

    // The next number; kLoopbufEmpty when all are taken.
    Result Get();
    // Throws std::runtime_error, with nothing changed, for a number that is not taken.
    void Put(uint32_t number);
    // -1 before Create.
    int GetTakenCount() const;

private:
    MLoopbuf<uint16_t> numbers_;
    std::vector<bool> isQueued_;
};

// For any threads.
class MResourceQueueMt {
public:
    Result Create(uint32_t count) { return Locked(&MResourceQueueSt::Create, count); }
    void Clear() { Locked(&MResourceQueueSt::Clear); }
    Result Get() { return Locked(&MResourceQueueSt::Get); }
    void Put(uint32_t number) { Locked(&MResourceQueueSt::Put, number); }
    int GetTakenCount() { return Locked(&MResourceQueueSt::GetTakenCount); }

private:
    template <class Operation, class... Arguments>
    std::invoke_result_t<Operation, MResourceQueueSt&, Arguments...> Locked(Operation operation,
                                                                            Arguments... arguments) {
        const MLocalSection lock(&section_);
        return (queue_.*operation)(arguments...);
    }

    MResourceQueueSt queue_;
    MCriticalSection section_;
};

}  // namespace engine
