#include "transcoder/market/day/file_flusher.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"

namespace transcoder {

namespace {

constexpr uint64_t kRestMillis = 1000;
// Who writes to what is being flushed waits for it. So that takes at most one part in so many of the time.
constexpr uint64_t kFlushShare = 5;
// Then the other files wait for the next round.
constexpr uint64_t kRoundMillis = 1000;
// With a disk so busy that one file takes so long, quotes would stand still. It is left to the client then.
constexpr uint64_t kBusyMillis = 2000;
constexpr uint64_t kBusyRestMillis = 60'000;

}  // namespace

void FileFlusher::Follow(int number, platform::File file) {
    std::shared_ptr<platform::File> next;
    if (file.IsOpen()) next = std::make_shared<platform::File>(std::move(file));
    if (next && !thread_.Exists()) thread_.Start("Flush", [this] { Run(); });
    const std::scoped_lock hold(lock_);
    files_[number].swap(next);
}

void FileFlusher::Run() {
    uint64_t rest = kRestMillis;
    while (platform::SleepReal(static_cast<int64_t>(rest))) {
        const uint64_t start = platform::TickMillis();
        FlushSome();
        const uint64_t passed = platform::TickMillis() - start;
        rest = passed > kBusyMillis ? kBusyRestMillis : std::max(kRestMillis, passed * (kFlushShare - 1));
    }
}

// Nothing is sent for a file that hasn't changed.
void FileFlusher::FlushSome() {
    const uint64_t start = platform::TickMillis();
    for (int i = 0; i < kMostFiles && platform::TickMillis() - start < kRoundMillis; ++i) {
        if (platform::StopRequested()) return;
        const int number = next_;
        next_ = (next_ + 1) % kMostFiles;
        std::shared_ptr<platform::File> file;
        {
            const std::scoped_lock hold(lock_);
            file = files_[number];
        }
        if (!file) continue;
        if (const platform::Result result = file->Flush(); platform::Failed(result)) tell_(number, result);
    }
}

}  // namespace transcoder
