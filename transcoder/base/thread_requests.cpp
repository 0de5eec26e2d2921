/*
 * Passes work from asking threads to a serving one. Ask queues a request and waits on its event;
 * Serve takes requests one by one, runs them and signals; Close refuses new ones and releases
 * those still queued. The lock covers the queue and the open flag, not the work itself.
 */
#include "transcoder/base/thread_requests.h"

#include <utility>

namespace transcoder {

int ThreadRequests::Ask(std::function<int()> work, int millis) {
    // Shared, so that an asker who gives up doesn't pull the request from under the work.
    const auto request = std::make_shared<Request>();
    request->work = std::move(work);
    {
        const std::scoped_lock hold(lock_);
        if (!isOpen_) return kNotServed;
        waiting_.push_back(request);
    }
    asked_.Set();
    if (request->done.Wait(millis) == platform::WaitResult::kSignalled) return request->result;
    Withdraw(request);
    return kNotServed;
}

void ThreadRequests::Withdraw(const std::shared_ptr<Request>& request) {
    const std::scoped_lock hold(lock_);
    // Finds nothing when the work has been taken already.
    std::erase(waiting_, request);
}

void ThreadRequests::Open() {
    const std::scoped_lock hold(lock_);
    isOpen_ = true;
}

std::shared_ptr<ThreadRequests::Request> ThreadRequests::Take() {
    const std::scoped_lock hold(lock_);
    if (waiting_.empty()) return nullptr;
    std::shared_ptr<Request> request = std::move(waiting_.front());
    waiting_.erase(waiting_.begin());
    return request;
}

void ThreadRequests::Serve() {
    while (const std::shared_ptr<Request> request = Take()) {
        // Stored before the signal, as the asker reads it right after.
        request->result = request->work();
        request->done.Set();
    }
}

void ThreadRequests::Close() {
    {
        const std::scoped_lock hold(lock_);
        // Comes before the emptying, or a late request could be queued and never released.
        isOpen_ = false;
    }
    while (const std::shared_ptr<Request> request = Take()) request->done.Set();
}

}  // namespace transcoder
