#include "platform/process.h"

#include <gtest/gtest.h>
#include <pty.h>
#include <sched.h>
#include <sys/resource.h>

#include <future>
#include <vector>

#include "platform/files.h"
#include "platform/test_folder.h"

namespace platform {
namespace {

std::vector<int> OwnProcessors() {
    cpu_set_t set;
    sched_getaffinity(0, sizeof(set), &set);
    std::vector<int> processors;
    for (int i = 0; i < CPU_SETSIZE; ++i)
        if (CPU_ISSET(i, &set)) processors.push_back(i);
    return processors;
}

// So that the lowest allowed processor isn't the machine's first.
void GiveUpLowestProcessor() {
    cpu_set_t set;
    sched_getaffinity(0, sizeof(set), &set);
    if (CPU_COUNT(&set) > 2) CPU_CLR(OwnProcessors().front(), &set);
    sched_setaffinity(0, sizeof(set), &set);
}

bool BindsEveryThread() {
    GiveUpLowestProcessor();
    const std::vector<int> lowest{OwnProcessors().front()};
    std::promise<void> started, bound;
    auto earlier = std::async(std::launch::async, [&] {
        started.set_value();
        bound.get_future().wait();
        return OwnProcessors();
    });
    started.get_future().wait();
    const Result result = BindToOneProcessor();
    bound.set_value();
    return result == kSuccess && earlier.get() == lowest &&
           std::async(std::launch::async, OwnProcessors).get() == lowest &&
           BindToOneProcessor() == kSuccess && OwnProcessors() == lowest;
}

// In a process of its own, so that the other tests keep their processors.
TEST(ProcessDeathTest, EarlierAndLaterThreadsRunOnTheLowestAllowedProcessor) {
    EXPECT_EXIT(_exit(BindsEveryThread() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(Process, RunsAFileWhoseNameLooksLikeCommands) {
    const TestFolder folder;
    const std::string name = "-a b; touch x $(touch y).exe";
    EXPECT_EQ(RunProgram(name), kNotFound);
    ASSERT_EQ(ReplaceFile(name, "sleep 0.1; touch ran; exit 3"), kSuccess);
    EXPECT_EQ(RunProgram(name), kAccessDenied);
    std::filesystem::permissions(name, std::filesystem::perms::owner_all);
    EXPECT_EQ(RunProgram(name), 3);
    EXPECT_TRUE(Exists("ran"));
    EXPECT_FALSE(Exists("x") || Exists("y"));
}

bool WaitsOnlyAtATerminal() {
    using namespace std::chrono_literals;
    int ends[2];
    if (pipe(ends) != 0 || dup2(ends[0], STDIN_FILENO) < 0) return false;
    WaitForConsoleKey();

    if (openpty(&ends[1], &ends[0], nullptr, nullptr, nullptr) != 0 || dup2(ends[0], STDIN_FILENO) < 0)
        return false;
    const auto waiting = std::async(std::launch::async, WaitForConsoleKey);
    if (waiting.wait_for(50ms) == std::future_status::ready) return false;
    while (write(ends[1], "k", 1) == 1 && waiting.wait_for(50ms) != std::future_status::ready) continue;
    termios after;
    return tcgetattr(STDIN_FILENO, &after) == 0 && (after.c_lflag & ECHO) && (after.c_lflag & ICANON);
}

TEST(ProcessDeathTest, WaitsForAKeyWithoutEnterAndOnlyAtATerminal) {
    EXPECT_EXIT(_exit(WaitsOnlyAtATerminal() ? 0 : 1), testing::ExitedWithCode(0), "");
}

TEST(Process, TakesAllTheFilesThatTheSystemGrants) {
    rlimit limit;
    getrlimit(RLIMIT_NOFILE, &limit);
    const rlimit few{100, limit.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    EXPECT_EQ(static_cast<rlim_t>(RaiseOpenFileLimit()), limit.rlim_max);
    getrlimit(RLIMIT_NOFILE, &limit);
    EXPECT_EQ(limit.rlim_cur, limit.rlim_max);
}

}  // namespace
}  // namespace platform
