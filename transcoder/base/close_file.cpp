/*
 * Passes handles from any thread through a ring to one thread that closes them. AddHandle puts a
 * record in, CloseHandles takes the oldest out through GetHandle and closes it, and both hold the
 * service's section just for the ring. Start creates the ring and Stop frees it; outside that time
 * AddHandle refuses, and the handle stays with its caller.
 */
#include "transcoder/base/close_file.h"

#include "platform/files.h"
#include "transcoder/base/log.h"
#include "transcoder/base/thread.h"

namespace transcoder {
namespace {

constexpr uint16_t kSlots = 4096;
constexpr int kIdleMillis = 50;

struct Service {
    MCriticalSection section;
    MLoopGroupMt queue;
    MThread thread;
};

// Never destroyed, because files that are closed after main still ask for it.
Service& TheService() {
    static Service* const service = new Service;
    return *service;
}

void CloseHandles() {
    while (!platform::StopRequested()) {
        TheService().thread.CheckPoint();
        MCloseHandleRecord record;
        // The section is free again when this returns, so a close that takes long doesn't hold up
        // threads that add handles.
        if (MCloseFile::GetHandle(record) <= 0) {
            // A wait, because a sleep would move the clock that a test drives by hand.
            platform::Event().Wait(kIdleMillis);
            continue;
        }
        if (record.kind <= MCloseHandleRecord::kFolder) platform::File(record.handle).Close();
    }
}

}  // namespace

Result MLoopGroupSt::Create(uint16_t capacity) {
    // One slot stays free, so 4 slots hold 3 records. Zero is kept apart because subtracting from
    // it would give a negative size.
    return records_.Create(capacity > 0 ? capacity - 1 : 0) ? common::kSuccess : kLoopGroupNoMemory;
}

Result MLoopGroupSt::Put(const MCloseHandleRecord& record) {
    return records_.Put({&record, 1}) ? common::kSuccess : kLoopGroupFull;
}

Result MLoopGroupSt::Get(MCloseHandleRecord& record) {
    return records_.Get({&record, 1}) == 1 ? common::kSuccess : kLoopGroupEmpty;
}

// These methods hide those of MLoopGroupSt and don't override them: a call through a reference to
// the base takes no lock.
Result MLoopGroupMt::Create(uint16_t capacity) {
    const MSectionLock lock(section_);
    return MLoopGroupSt::Create(capacity);
}

void MLoopGroupMt::Free() {
    const MSectionLock lock(section_);
    MLoopGroupSt::Free();
}

Result MLoopGroupMt::Put(const MCloseHandleRecord& record) {
    const MSectionLock lock(section_);
    return MLoopGroupSt::Put(record);
}

Result MLoopGroupMt::Get(MCloseHandleRecord& record) {
    const MSectionLock lock(section_);
    return MLoopGroupSt::Get(record);
}

uint16_t MLoopGroupMt::GetCount() {
    const MSectionLock lock(section_);
    return MLoopGroupSt::GetCount();
}

Result MCloseFile::Start() {
    auto& [section, queue, thread] = TheService();
    const MSectionLock lock(section);
    // The new thread may ask for a handle at once, but waits for the section until the ring
    // exists. If it can't start, the ring isn't touched.
    const Result started = thread.Start("CloseThread", CloseHandles);
    return Failed(started) ? started : queue.Create(kSlots);
}

Result MCloseFile::Stop() {
    auto& [section, queue, thread] = TheService();
    // Comes before the lock, because the thread needs the section in GetHandle and could not
    // finish while it is held here.
    const int reason = thread.Stop();
    const MSectionLock lock(section);
    const int count = queue.GetCount();
    if (count > 0) WriteLogFormat(kLogError, "还有[%d]个句柄待关闭,原因[%d]", count, reason);
    queue.Free();
    return common::kSuccess;
}

int MCloseFile::AddHandle(const MCloseHandleRecord& record) {
    auto& [section, queue, thread] = TheService();
    const MSectionLock lock(section);
    // Put and count happen under one lock, so the count includes the new record and is at least 1.
    return Failed(queue.Put(record)) ? -1 : queue.GetCount();
}

int MCloseFile::GetHandle(MCloseHandleRecord& record) {
    auto& [section, queue, thread] = TheService();
    const MSectionLock lock(section);
    return Failed(queue.Get(record)) ? 0 : 1;
}

}  // namespace transcoder
