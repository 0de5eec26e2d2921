// The locks and events that threads share. A stop request ends the waits for semaphores and events, not those
// for locks. Only MWaitEvent may throw. The program itself uses MCriticalSection with MSectionLock, and else
// the standard library and platform/threads.h; all other classes here are for callers outside.
#pragma once

#include <cassert>
#include <memory>
#include <mutex>

#include "platform/read_write_lock.h"
#include "platform/threads.h"
#include "transcoder/base/error_code.h"
#include "transcoder/base/object.h"

namespace transcoder {

// Re-entrant for the thread that holds it.
class MCriticalSection : public MObject {
public:
    static constexpr const char* kClassName = "MCriticalSection";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MCriticalSection>; }

    void Lock() { mutex_.lock(); }
    void Unlock() { mutex_.unlock(); }

private:
    std::recursive_mutex mutex_;
};

class MSectionLock {
public:
    explicit MSectionLock(MCriticalSection& section) : section_(section) { section_.Lock(); }
    ~MSectionLock() { section_.Unlock(); }
    MSectionLock(const MSectionLock&) = delete;
    MSectionLock& operator=(const MSectionLock&) = delete;

private:
    MCriticalSection& section_;
};

// Holds a section from Attach to Detach or its own end.
class MLocalSection {
public:
    MLocalSection() = default;
    MLocalSection(const MLocalSection&) = delete;
    MLocalSection& operator=(const MLocalSection&) = delete;
    ~MLocalSection() { Detach(); }

    // Not while it holds one.
    void Attach(MCriticalSection& section) {
        assert(!section_);
        section_ = &section;
        section_->Lock();
    }
    void Detach() {
        if (section_) section_->Unlock();
        section_ = nullptr;
    }

private:
    MCriticalSection* section_ = nullptr;
};

// Many readers or one writer, which goes first. Waits are given as tries, 50 ms apart; -1 waits without
// limit.
class MMrSwSection : public MObject {
public:
    static constexpr const char* kClassName = "MMrSwSection";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MMrSwSection>; }

    // 1, or kMrSwReadTimeout.
    Result EnterRead(int tries);
    // 1, or kMrSwWriteTimeout.
    Result EnterWrite(int tries);
    void Leave() { lock_.Unlock(); }

private:
    platform::ReadWriteLock lock_;
};

// A read-write lock whose waits are in milliseconds; -1 waits without limit.
class MComplexMrSwSection : public MObject {
public:
    static constexpr const char* kClassName = "MComplexMrSwSection";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MComplexMrSwSection>; }

    // 1, or kComplexMrSwReadTimeout.
    Result EnterRead(int millis);
    // 1, or kComplexMrSwWriteTimeout.
    Result EnterWrite(int millis);
    void Leave() { lock_.Unlock(); }

private:
    platform::ReadWriteLock lock_;
};

// Enters a section, tells the result, and leaves at its own end when it did enter.
template <class Section, Result (Section::*Enter)(int wait)>
class MLocalEntry {
public:
    MLocalEntry(Section& section, Result& result, int wait) : section_(section) {
        result = (section.*Enter)(wait);
        isHeld_ = !Failed(result);
    }
    ~MLocalEntry() {
        if (isHeld_) section_.Leave();
    }
    MLocalEntry(const MLocalEntry&) = delete;
    MLocalEntry& operator=(const MLocalEntry&) = delete;

private:
    Section& section_;
    bool isHeld_;
};

using MLocalMrSwRead = MLocalEntry<MMrSwSection, &MMrSwSection::EnterRead>;
using MLocalMrSwWrite = MLocalEntry<MMrSwSection, &MMrSwSection::EnterWrite>;
using MLocalComplexRead = MLocalEntry<MComplexMrSwSection, &MComplexMrSwSection::EnterRead>;
using MLocalComplexWrite = MLocalEntry<MComplexMrSwSection, &MComplexMrSwSection::EnterWrite>;

// Has no class record of its own. Create comes before other threads know it.
class MSemaphore : public MObject {
public:
    // 1, or -1 for counts that make no sense.
    int Create(int initial, int maximum);
    // True only when it was obtained.
    bool Wait(int millis);
    bool Release(int count) { return semaphore_ && semaphore_->Release(count); }

private:
    std::unique_ptr<platform::Semaphore> semaphore_;
};

// Holds one count of a semaphore, when it got it in time.
class MLocalSemaphore {
public:
    MLocalSemaphore(MSemaphore& semaphore, bool& obtained, int millis)
        : semaphore_(semaphore), isHeld_(semaphore.Wait(millis)) {
        obtained = isHeld_;
    }
    ~MLocalSemaphore() {
        if (isHeld_) semaphore_.Release(1);
    }
    MLocalSemaphore(const MLocalSemaphore&) = delete;
    MLocalSemaphore& operator=(const MLocalSemaphore&) = delete;

private:
    MSemaphore& semaphore_;
    const bool isHeld_;
};

// Auto-reset. Wait gives 0 when signalled and 258 on time-out.
class MWaitEvent {
public:
    bool Set() {
        event_.Set();
        return true;
    }
    int Wait(int millis) { return static_cast<int>(event_.Wait(millis)); }

private:
    platform::Event event_;
};

}  // namespace transcoder
