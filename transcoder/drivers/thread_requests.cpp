#include "transcoder/drivers/thread_requests.h"

#include <utility>

namespace transcoder {

int ThreadRequests::Ask(std::function<int()> work) {
    const auto request = std::make_shared<Request>();
    request->work = std::move(work);
    {
        const std::scoped_lock hold(lock_);
        if (!isOpen_) return kNotServed;
        waiting_.push_back(request);
    }
    return request->done.Wait(platform::kForever) == platform::WaitResult::kSignalled ? request->result
                                                                                      : kNotServed;
}

void ThreadRequests::Open() {
    const std::scoped_lock hold(lock_);
    isOpen_ = true;
}

std::vector<std::shared_ptr<ThreadRequests::Request>> ThreadRequests::Take() {
    const std::scoped_lock hold(lock_);
    return std::exchange(waiting_, {});
}

void ThreadRequests::Serve() {
    for (const auto& request : Take()) {
        request->result = request->work();
        request->done.Set();
    }
}

void ThreadRequests::Close() {
    {
        const std::scoped_lock hold(lock_);
        isOpen_ = false;
    }
    for (const auto& request : Take()) request->done.Set();
}

}  // namespace transcoder
