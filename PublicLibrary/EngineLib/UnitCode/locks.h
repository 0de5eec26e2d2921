// The locks and the event that a driver's threads share, and the holders that keep a lock for a scope. A stop
// request ends the wait for an event, not that for a lock. What goes wrong here is thrown as
// std::runtime_error. The drivers themselves use MCriticalSection with MLocalSection; the other locks are for
// callers outside.
#pragma once

#include <atomic>
#include <mutex>
#include <stdexcept>
#include <utility>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "PublicLibrary/EngineLib/UnitCode/watch_object.h"
#include "platform/named_mutex.h"
#include "platform/read_write_lock.h"
#include "platform/threads.h"

namespace engine {

// Re-entrant, and busy until its holder's outermost Unlock.
class WatchedSection : public MWatchObject {
public:
    void Unlock();

protected:
    using MWatchObject::MWatchObject;

    void Enter();
    bool TryEnter();
    void LogDamage() const;

private:
    int depth_ = 0;
    volatile uint16_t mutexHeadGuard_ = kHeadGuard;
    std::recursive_mutex mutex_;
    volatile uint16_t mutexTailGuard_ = kTailGuard;
};

class MCriticalSection : public WatchedSection {
public:
    MCriticalSection() : WatchedSection("MCriticalSection") {}

    // Always true. While the memory around the lock is damaged, every call adds a line to "./MemMcs.txt".
    bool Lock() {
        LogDamage();
        Enter();
        return true;
    }
    // A section taken this way is not watched.
    bool TryLock() { return TryEnter(); }
};

// A critical section that doesn't test whether its memory was damaged.
class MFreeCriticalSection : public WatchedSection {
public:
    MFreeCriticalSection() : WatchedSection("MFreeCriticalSection") {}

    void Lock() { Enter(); }
};

// Many readers or one writer, which goes first. Busy while anybody holds it.
class MMrSwMutex : public MWatchObject {
public:
    MMrSwMutex() : MWatchObject("MMrSwMutex") {}

    void LockRead();
    void LockWrite();
    // Ends a hold of either kind, for reading or for writing.
    void Unlock();

private:
    void CountHolder();

    platform::ReadWriteLock lock_;
    std::mutex holdersLock_;
    int holders_ = 0;
};

// Auto-reset: a signal that nobody waits for stays for the next one.
class MWaitEvent {
public:
    // Ends all waits and returns when nobody is inside any more.
    ~MWaitEvent() {
        visitors_.SeeOut([this] { Set(); });
    }

    void Set() { event_.Set(); }
    // -1 waits without limit. Does not tell why it ended.
    void Wait(int32_t millis);

private:
    platform::Event event_;
    platform::Visitors visitors_;
};

// Shared between programs by its name; platform/named_mutex.h has the rules.
class MMutex {
public:
    Result Create(const MString& name) { return mutex_.Create(name); }
    Result Open(const MString& name) { return mutex_.Open(name); }
    void Close() { mutex_.Close(); }

    // 0. Throws when it is not open.
    int Lock();
    bool Unlock() { return mutex_.Unlock(); }

private:
    platform::NamedMutex mutex_;
};

// Holds one lock or none, until Detach or its own end. Attaching null holds nothing; attaching while one is
// held throws and keeps the first.
template <class Lock>
class LockHolder {
public:
    LockHolder(const LockHolder&) = delete;
    LockHolder& operator=(const LockHolder&) = delete;

    void Detach() {
        if (held_) std::exchange(held_, nullptr)->Unlock();
    }

protected:
    LockHolder() = default;
    ~LockHolder() { Detach(); }

    void RefuseSecond(const char* refusal) const {
        if (held_) throw std::runtime_error(refusal);
    }
    template <class Take>
    void Hold(Lock* lock, Take take, const char* refusal) {
        RefuseSecond(refusal);
        if (lock) (lock->*take)();
        held_ = lock;
    }

    Lock* held_ = nullptr;
};

class MLocalSection : public LockHolder<MCriticalSection> {
public:
    explicit MLocalSection(MCriticalSection* section = nullptr) { Attach(section); }

    void Attach(MCriticalSection* section) {
        Hold(section, &MCriticalSection::Lock, "<MLocalSection>重复Attch一个Section对象");
    }
    // False, with nothing held, when another thread has it.
    bool TryAttach(MCriticalSection* section);
};

class MLocalMrSw : public LockHolder<MMrSwMutex> {
public:
    void AttachRead(MMrSwMutex* mutex) {
        Hold(mutex, &MMrSwMutex::LockRead, "<MLocalMrSw>重复邦定一个MMrSwMutex对象读取");
    }
    void AttachWrite(MMrSwMutex* mutex) {
        Hold(mutex, &MMrSwMutex::LockWrite, "<MLocalMrSw>重复邦定一个MMrSwMutex对象写入");
    }
};

class MLocalMutex : public LockHolder<MMutex> {
public:
    explicit MLocalMutex(MMutex* mutex = nullptr) { Attach(mutex); }

    void Attach(MMutex* mutex) { Hold(mutex, &MMutex::Lock, "<MLocalMutex>同步变量已经邦定"); }
};

}  // namespace engine
