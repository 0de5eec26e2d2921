#include "transcoder/market/day/file_flusher.h"

#include <utility>

#include "platform/clock.h"

namespace transcoder {

namespace {

constexpr uint64_t kRestMillis = 1000;
// Who writes to what is being sent waits for the answer. A server that takes longer for its answers than this
// gets less to answer. The client sends by itself too, twice a minute.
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
        SendAll();
        rest = platform::TickMillis() - start > kBusyMillis ? kBusyRestMillis : kRestMillis;
    }
}

// Nothing is sent for a file that hasn't changed.
void FileFlusher::SendAll() {
    for (int number = 0; number < kMostFiles && !platform::StopRequested(); ++number) {
        std::shared_ptr<platform::File> file;
        {
            const std::scoped_lock hold(lock_);
            file = files_[number];
        }
        if (!file) continue;
        if (const platform::Result result = file->Send(); platform::Failed(result)) tell_(number, result);
    }
}

}  // namespace transcoder
