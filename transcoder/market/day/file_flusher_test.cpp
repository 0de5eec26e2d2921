#include "transcoder/market/day/file_flusher.h"

#include <gtest/gtest.h>

#include <atomic>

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

}  // namespace
}  // namespace transcoder
