/*
 * Starts threads, parks them, asks them to stop and joins them, and supplies the waits that notice
 * such a request. Start creates a thread that runs RunThread, which points the thread-local
 * current at the object's ThreadState. Through current the sleeps, events and semaphores find the
 * stop token of the thread that calls them. The state's one condition variable tells of the id, of
 * a resume and of the end. Detached threads share only RunBody and leave current null, so no stop
 * request reaches them.
 */
#include "platform/threads.h"

#include <pthread.h>
#include <sys/eventfd.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <climits>
#include <exception>
#include <future>
#include <stop_token>
#include <system_error>
#include <thread>

#include "platform/clock.h"
#include "platform/report.h"
#include "platform/signal_stack.h"

namespace platform {

struct ThreadState {
    ThreadState() { stop.request_stop(); }
    ~ThreadState() {
        if (stopHandle >= 0) close(stopHandle);
    }

    std::mutex mutex;
    std::condition_variable_any changed;
    std::thread thread;
    std::stop_source stop;
    int stopHandle = -1;
    uint32_t id = 0;
    // Tells a waiter that its thread is over although hasEnded is false again: it saw 1 when it
    // began and finds 2 now.
    unsigned starts = 0;
    bool isSuspended = false;
    bool hasEnded = false;
};

namespace {

thread_local ThreadState* current = nullptr;

std::stop_token StopToken() { return current ? current->stop.get_token() : std::stop_token(); }

// The condition counts more than the request: both waits return what ready says at the end, so a
// stop request that meets a fulfilled condition still gives true. With an empty token only the
// time and the condition end the wait.
template <class Ready>
bool WaitUntil(Ready ready, std::condition_variable_any& changed, std::unique_lock<std::mutex>& lock,
               int millis, const std::stop_token& stop) {
    if (millis == kForever) return changed.wait(lock, stop, ready);
    return changed.wait_for(lock, stop, std::chrono::milliseconds(millis), ready);
}

// False when a stop request came before Resume.
bool WaitForResume(ThreadState& state) {
    std::unique_lock lock(state.mutex);
    return WaitUntil([&] { return !state.isSuspended; }, state.changed, lock, kForever,
                     state.stop.get_token());
}

bool WaitForEnd(ThreadState& state, std::unique_lock<std::mutex>& lock, int millis) {
    if (!state.thread.joinable()) return true;
    // Somebody else may see the end first, and start the next thread.
    const auto isOver = [&, start = state.starts] { return state.hasEnded || state.starts != start; };
    if (!WaitUntil(isOver, state.changed, lock, millis, {})) return false;
    // Whoever comes first joins; a later waiter finds nothing joinable, or hasEnded false because
    // the next thread runs. Joining under the mutex can't lock up, as the thread takes it for the
    // last time to set hasEnded.
    if (state.hasEnded && state.thread.joinable()) state.thread.join();
    return true;
}

struct ThreadEnd {};

void RunBody(const std::string& name, const Thread::Body& body) {
    const SignalStack signalStack;
    try {
        body();
    } catch (const ThreadEnd&) {
        return;
    } catch (const std::exception& error) {
        Report(Severity::kError, "线程[" + name + "]因异常结束: " + error.what());
    } catch (...) {
        Report(Severity::kError, "线程[" + name + "]因异常结束");
    }
}

void RunThread(ThreadState& state, const std::string& name, const Thread::Body& body) {
    current = &state;
    // Linux takes 16 bytes with the closing zero and refuses a longer name altogether, so one of
    // 20 bytes is cut to its first 15.
    constexpr size_t kSystemNameLength = 15;
    pthread_setname_np(pthread_self(), name.substr(0, kSystemNameLength).c_str());
    {
        std::lock_guard lock(state.mutex);
        state.id = CurrentThreadId();
        state.changed.notify_all();
    }
    if (WaitForResume(state)) RunBody(name, body);

    std::lock_guard lock(state.mutex);
    state.hasEnded = true;
    state.changed.notify_all();
}

struct DetachedStart {
    Thread::Body body;
    std::promise<uint32_t> id;
};

void* RunDetached(void* argument) {
    const std::unique_ptr<DetachedStart> start(static_cast<DetachedStart*>(argument));
    start->id.set_value(CurrentThreadId());
    RunBody(std::to_string(CurrentThreadId()), start->body);
    return nullptr;
}

}  // namespace

Thread::Thread() : state_(std::make_unique<ThreadState>()) {}

Thread::~Thread() {
    RequestStop();
    WaitForEnd(kForever);
}

Result Thread::Start(const std::string& name, Body body, bool suspended) {
    ThreadState& state = *state_;
    std::unique_lock lock(state.mutex);
    if (!platform::WaitForEnd(state, lock, 0)) return SystemError(EBUSY);

    if (state.stopHandle < 0) state.stopHandle = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (state.stopHandle < 0) return LastError();
    // A request to the previous thread would leave the handle readable for the new one. The read
    // empties it, and returns at once when there was none, as the handle is non-blocking.
    eventfd_t earlierRequests;
    eventfd_read(state.stopHandle, &earlierRequests);

    // A stop request can't be taken back, so each thread gets a new source.
    state.stop = std::stop_source();
    state.isSuspended = suspended;
    state.hasEnded = false;
    state.id = 0;
    ++state.starts;
    try {
        state.thread = std::thread([&state, name, body = std::move(body)] { RunThread(state, name, body); });
    } catch (const std::system_error& error) {
        state.stop.request_stop();
        return SystemError(error.code().value());
    }
    // Start has held the mutex until here; waiting gives it up, so that the new thread can enter
    // its id.
    state.changed.wait(lock, [&] { return state.id != 0; });
    return kSuccess;
}

void Thread::RequestStop() {
    std::lock_guard lock(state_->mutex);
    state_->stop.request_stop();
    // The source wakes waits on condition variables, the eventfd those in poll.
    if (state_->stopHandle >= 0) eventfd_write(state_->stopHandle, 1);
}

bool Thread::IsStopRequested() const {
    std::lock_guard lock(state_->mutex);
    return state_->stop.stop_requested();
}

bool Thread::WaitForEnd(int millis) {
    std::unique_lock lock(state_->mutex);
    return platform::WaitForEnd(*state_, lock, millis);
}

bool Thread::Exists() const {
    std::lock_guard lock(state_->mutex);
    return state_->thread.joinable();
}

uint32_t Thread::GetId() const {
    std::lock_guard lock(state_->mutex);
    return state_->thread.joinable() ? state_->id : 0;
}

void Thread::Suspend() {
    std::lock_guard lock(state_->mutex);
    state_->isSuspended = true;
}

void Thread::Resume() {
    std::lock_guard lock(state_->mutex);
    state_->isSuspended = false;
    state_->changed.notify_all();
}

bool Thread::IsSuspended() const {
    std::lock_guard lock(state_->mutex);
    return state_->isSuspended;
}

void Thread::CheckPoint() {
    // A stop request ends the parking as Resume does; the caller learns of it by StopRequested.
    if (current) WaitForResume(*current);
}

Result Thread::SetNiceness(int niceness) {
    std::lock_guard lock(state_->mutex);
    // The thread needs this mutex to end, so its id can't pass to another thread between the check
    // and the call.
    if (state_->id == 0 || state_->hasEnded) return SystemError(ESRCH);
    return setpriority(PRIO_PROCESS, state_->id, niceness) == 0 ? kSuccess : LastError();
}

int Thread::GetNiceness() const {
    std::lock_guard lock(state_->mutex);
    return state_->id == 0 || state_->hasEnded ? 0 : getpriority(PRIO_PROCESS, state_->id);
}

Result StartDetachedThread(size_t stackBytes, Thread::Body body, uint32_t& id) {
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    size_t usualBytes = 0;
    pthread_attr_getstacksize(&attributes, &usualBytes);
    pthread_attr_setstacksize(&attributes, std::max(stackBytes, usualBytes));
    pthread_attr_setdetachstate(&attributes, PTHREAD_CREATE_DETACHED);

    auto* start = new DetachedStart{std::move(body), {}};
    // Taken before the thread exists, since RunDetached owns start from then on and may have freed
    // it already.
    std::future<uint32_t> startedId = start->id.get_future();
    pthread_t thread;
    const int error = pthread_create(&thread, &attributes, RunDetached, start);
    pthread_attr_destroy(&attributes);
    if (error != 0) {
        delete start;
        return SystemError(error);
    }
    id = startedId.get();
    return kSuccess;
}

// Not derived from std::exception, so handlers for that on the way let it pass; RunBody swallows
// it without a report.
void EndThisThread() { throw ThreadEnd(); }

bool StopRequested() { return current && current->stop.stop_requested(); }

int StopHandle() { return current ? current->stopHandle : -1; }

uint32_t CurrentThreadId() {
    thread_local const auto id = static_cast<uint32_t>(gettid());
    return id;
}

bool Sleep(int64_t millis) { return SleepReal(RealMillis(millis)); }

bool SleepReal(int64_t millis) {
    // Event::Wait takes an int, in which -1 would mean forever: -1 becomes 0, and 3000000000
    // becomes 2147483647, about 25 days.
    millis = std::clamp<int64_t>(millis, 0, INT_MAX);
    if (ManualClock::Pass(millis)) {
        Yield();
    } else {
        // Nobody can set it, so only the time or a stop request ends the wait.
        Event never;
        never.Wait(static_cast<int>(millis));
    }
    Thread::CheckPoint();
    return !StopRequested();
}

void Yield() { std::this_thread::yield(); }

bool Semaphore::Release(int count) {
    std::lock_guard lock(mutex_);
    // Compared by subtraction, as count_ + count could overflow. With 1 of 3, Release(2) fits and
    // Release(3) is refused.
    if (count <= 0 || count > maximum_ - count_) return false;
    count_ += count;
    changed_.notify_all();
    return true;
}

WaitResult Semaphore::Wait(int millis) {
    std::unique_lock lock(mutex_);
    if (!WaitUntil([this] { return count_ > 0; }, changed_, lock, millis, StopToken()))
        return WaitResult::kTimeout;
    --count_;
    return WaitResult::kSignalled;
}

void Event::Set() {
    std::lock_guard lock(mutex_);
    set_ = true;
    // All wake, but with auto-reset the first to get the mutex clears set_, and the others go on
    // waiting.
    changed_.notify_all();
}

void Event::Reset() {
    std::lock_guard lock(mutex_);
    set_ = false;
}

WaitResult Event::Wait(int millis) {
    std::unique_lock lock(mutex_);
    if (!WaitUntil([this] { return set_; }, changed_, lock, millis, StopToken())) return WaitResult::kTimeout;
    if (kind_ == Kind::kAutoReset) set_ = false;
    return WaitResult::kSignalled;
}

}  // namespace platform
