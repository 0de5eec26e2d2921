#include "platform/process.h"

#include <gtest/gtest.h>
#include <sched.h>

#include <future>
#include <vector>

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

}  // namespace
}  // namespace platform
