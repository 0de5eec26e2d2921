#include "PublicLibrary/EngineLib/UnitCode/locks.h"

#include "PublicLibrary/EngineLib/UnitCode/date_time.h"
#include "common/text.h"
#include "platform/files.h"

namespace engine {

void WatchedSection::Enter() {
    mutex_.lock();
    ++depth_;
    SetThreadId(platform::CurrentThreadId());
    SetBusy();
}

bool WatchedSection::TryEnter() {
    if (!mutex_.try_lock()) return false;
    ++depth_;
    return true;
}

void WatchedSection::Unlock() {
    // Before leaving: afterwards the mark may be the next holder's.
    if (--depth_ == 0) ClearBusy();
    mutex_.unlock();
}

void WatchedSection::LogDamage() const {
    if (mutexHeadGuard_ == kHeadGuard && mutexTailGuard_ == kTailGuard) return;
    const MDateTime now = MDateTime::Now();
    const std::string bytes = common::ToHex(common::BytesOf(&mutex_, sizeof(mutex_)));
    platform::AppendToFile("./MemMcs.txt", common::Format("%d %d [%s]内存已经乱了[%s]\n", now.GetDate8(),
                                                          now.GetTime6(), GetClassName(), bytes.c_str()));
}

void MMrSwMutex::LockRead() {
    lock_.LockRead();
    CountHolder();
}

void MMrSwMutex::LockWrite() {
    lock_.LockWrite();
    CountHolder();
}

void MMrSwMutex::CountHolder() {
    std::lock_guard lock(holdersLock_);
    ++holders_;
    SetBusy();
}

void MMrSwMutex::Unlock() {
    {
        std::lock_guard lock(holdersLock_);
        if (--holders_ == 0) ClearBusy();
    }
    lock_.Unlock();
}

void MWaitEvent::Wait(int32_t millis) {
    const platform::Visitors::Visit visit(visitors_);
    event_.Wait(millis < 0 ? platform::kForever : millis);
}

int MMutex::Lock() {
    if (Failed(mutex_.Lock())) throw std::runtime_error("<MMutex>等待互斥器发生错误");
    return static_cast<int>(platform::WaitResult::kSignalled);
}

bool MLocalSection::TryAttach(MCriticalSection* section) {
    RefuseSecond("<MLocalSection>重复TryAttch一个Section对象");
    if (section && section->TryLock()) held_ = section;
    return held_ != nullptr;
}

}  // namespace engine
