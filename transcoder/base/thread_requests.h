// Work that other threads ask of one, and whose result they wait for, within a limit: that thread may hang in
// somebody else's code.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/threads.h"

namespace transcoder {

class ThreadRequests {
public:
    // What is asked of a thread that doesn't serve, that ends first or that takes longer gives this; so does
    // an asker's own stop request. The work isn't begun any more then. What was begun goes on, so it must use
    // nothing that ends before the thread.
    static constexpr int kNotServed = -1;

    // In real time.
    int Ask(std::function<int()> work, int millis);

    // Before the thread that serves starts, so that nobody asks in vain.
    void Open();
    // For the thread that serves.
    void Serve();
    // Rests until something is asked, at most so long.
    void Await(int millis) { asked_.Wait(millis); }
    void Close();

private:
    struct Request {
        std::function<int()> work;
        int result = kNotServed;
        platform::Event done;
    };

    std::shared_ptr<Request> Take();
    void Withdraw(const std::shared_ptr<Request>& request);

    std::mutex lock_;
    bool isOpen_ = false;
    std::vector<std::shared_ptr<Request>> waiting_;
    platform::Event asked_;
};

}  // namespace transcoder
