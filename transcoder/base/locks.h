// The locks and events that the program's threads share. Only MWaitEvent may throw.
#pragma once

#include <mutex>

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

    void Attach(MCriticalSection& section) {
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
