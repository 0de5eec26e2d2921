// Closes files on a thread of its own, so that their owners don't wait for the system.
#pragma once

#include <cstdint>

#include "common/loop_buffer.h"
#include "transcoder/base/error_code.h"
#include "transcoder/base/locks.h"
#include "transcoder/base/object.h"

namespace transcoder {

struct MCloseHandleRecord {
    static constexpr uint8_t kFile = 0;
    static constexpr uint8_t kFolder = 1;

    // -1 when there is nothing to close.
    int32_t handle = -1;
    // A record of another kind is dropped.
    uint8_t kind = kFile;
};

// A ring of records. One slot always stays free.
class MLoopGroupSt {
public:
    virtual ~MLoopGroupSt() = default;

    // Drops what was there. 1, or kLoopGroupNoMemory.
    Result Create(uint16_t capacity);
    void Free() { records_.Free(); }
    // 1, or kLoopGroupFull, also without slots.
    Result Put(const MCloseHandleRecord& record);
    // The oldest one: 1, or kLoopGroupEmpty.
    Result Get(MCloseHandleRecord& record);
    uint16_t GetCount() const { return static_cast<uint16_t>(records_.GetCount()); }

private:
    common::LoopBuffer<MCloseHandleRecord> records_;
};

// A group that several threads may use.
class MLoopGroupMt : public MLoopGroupSt {
public:
    Result Create(uint16_t capacity);
    void Free();
    Result Put(const MCloseHandleRecord& record);
    Result Get(MCloseHandleRecord& record);
    uint16_t GetCount();

private:
    MCriticalSection section_;
};

// Any thread may add handles. The program starts the service before it opens data files and stops it last.
class MCloseFile : public MObject {
public:
    static constexpr const char* kClassName = "MCloseFile";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MCloseFile>; }

    static Result Start();
    // Handles that still wait are logged and left to the system.
    static Result Stop();

    // How many handles wait now, or -1 when the service can't take it; the handle is then still the caller's.
    static int AddHandle(const MCloseHandleRecord& record);
    // 1 with the oldest record, 0 when none waits.
    static int GetHandle(MCloseHandleRecord& record);
};

}  // namespace transcoder
