// Sends what a market writes to its NFS server about once a second. Linux's client keeps it for half a
// minute, and as long other machines read what was there before. On a thread of its own, as a busy server
// takes seconds for that.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <mutex>

#include "platform/files.h"
#include "platform/threads.h"

namespace transcoder {

class FileFlusher {
public:
    static constexpr int kMostFiles = 12;
    // Called on that thread: the server has refused what was written to the file.
    using Tell = std::function<void(int number, platform::Result failure)>;

    explicit FileFlusher(Tell tell) : tell_(std::move(tell)) {}

    // From now on this file is the one with the number, or none is. A handle for reading does: to close one
    // for writing would flush it here.
    void Follow(int number, platform::File file);

private:
    void Run();
    void SendAll();

    const Tell tell_;
    std::mutex lock_;
    std::array<std::shared_ptr<platform::File>, kMostFiles> files_;
    platform::Thread thread_;
};

}  // namespace transcoder
