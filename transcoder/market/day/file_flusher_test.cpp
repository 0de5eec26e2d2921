#include "transcoder/market/day/file_flusher.h"

#include <gtest/gtest.h>

#include <atomic>

#include "platform/clock.h"
#include "platform/test_disk.h"
#include "platform/test_wait.h"

namespace transcoder {
namespace {

TEST(FileFlusher, FlushesEachFileUntilAnotherOneTakesItsPlace) {
    std::array<std::atomic<int>, 2> refused{};
    FileFlusher flusher([&](int number, platform::Result) { ++refused[number]; });
    const auto follow = [&](int number, const char* path) {
        platform::File file;
        EXPECT_EQ(file.Open(path, platform::Access::kRead), platform::kSuccess);
        flusher.Follow(number, std::move(file));
    };
    // That a device can't be flushed shows that it was tried.
    follow(0, "/dev/null");
    follow(1, "/proc/self/exe");
    EXPECT_TRUE(platform::Eventually([&] { return refused[0] == 1; }));
    follow(0, "/proc/self/exe");
    follow(1, "/dev/null");
    EXPECT_TRUE(platform::Eventually([&] { return refused[1] == 1; }));
    EXPECT_EQ(refused[0], 1);
}

// Refuses what it is sent, at first only after some seconds.
class FullBusyServer : public platform::TestDisk {
public:
    uint64_t TimeOf(int answer) const { return answeredAt_[answer]; }
    bool HasAnswered() const { return count_ == std::ssize(answeredAt_); }

private:
    bool Fails(const platform::FileCall& call) override {
        if (call.use != platform::kWrites || HasAnswered()) return false;
        if (count_ == 0) clock_.Advance(3000);
        answeredAt_[count_] = platform::TickMillis();
        ++count_;
        errno = ENOSPC;
        return true;
    }

    platform::ManualClock clock_{{2024, 3, 5, 10, 0}};
    std::array<uint64_t, 3> answeredAt_{};
    std::atomic<int> count_ = 0;
};

TEST(FileFlusher, TellsWhatIsRefusedAndLeavesABusyServerInPeace) {
    FullBusyServer server;
    std::atomic<int> refused = 0;
    FileFlusher flusher(
        [&](int, platform::Result failure) { refused += failure == platform::SystemError(ENOSPC); });
    platform::File file;
    ASSERT_EQ(file.Open("/proc/self/exe", platform::Access::kRead), platform::kSuccess);
    flusher.Follow(0, std::move(file));
    ASSERT_TRUE(platform::Eventually([&] { return server.HasAnswered() && refused == 3; }));
    EXPECT_GT(server.TimeOf(1) - server.TimeOf(0), 10'000);
    EXPECT_EQ(server.TimeOf(2) - server.TimeOf(1), 1000);
}

}  // namespace
}  // namespace transcoder
