#include "transcoder/base/locks.h"

namespace transcoder {
namespace {

int MillisOfTries(int tries) {
    constexpr int kPause = 50;
    if (tries < 0) return platform::kForever;
    return tries > 1 ? (tries - 1) * kPause : 0;
}

}  // namespace

Result MMrSwSection::EnterRead(int tries) {
    return lock_.LockRead(MillisOfTries(tries)) ? common::kSuccess : kMrSwReadTimeout;
}

Result MMrSwSection::EnterWrite(int tries) {
    return lock_.LockWrite(MillisOfTries(tries)) ? common::kSuccess : kMrSwWriteTimeout;
}

Result MComplexMrSwSection::EnterRead(int millis) {
    return lock_.LockRead(millis) ? common::kSuccess : kComplexMrSwReadTimeout;
}

Result MComplexMrSwSection::EnterWrite(int millis) {
    return lock_.LockWrite(millis) ? common::kSuccess : kComplexMrSwWriteTimeout;
}

int MSemaphore::Create(int initial, int maximum) {
    semaphore_.reset();
    if (initial < 0 || maximum < 1 || initial > maximum) return -1;
    semaphore_ = std::make_unique<platform::Semaphore>(initial, maximum);
    return 1;
}

bool MSemaphore::Wait(int millis) {
    return semaphore_ && semaphore_->Wait(millis) == platform::WaitResult::kSignalled;
}

}  // namespace transcoder
