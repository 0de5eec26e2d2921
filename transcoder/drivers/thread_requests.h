// Work that other threads ask of one, and whose result they wait for.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/threads.h"

namespace transcoder {

class ThreadRequests {
public:
    // What is asked of a thread that doesn't serve, or that ends first, gives this; so does an asker's own
    // stop request.
    static constexpr int kNotServed = -1;

    int Ask(std::function<int()> work);

    // For the thread that serves.
    void Open();
    void Serve();
    void Close();

private:
    struct Request {
        std::function<int()> work;
        int result = kNotServed;
        platform::Event done;
    };

    std::vector<std::shared_ptr<Request>> Take();

    std::mutex lock_;
    bool isOpen_ = false;
    std::vector<std::shared_ptr<Request>> waiting_;
};

}  // namespace transcoder
