/*
 * Asks from other threads while the test's own thread serves, closes or does neither, and checks
 * the answer and whether the work ran.
 */
#include "transcoder/base/thread_requests.h"

#include <gtest/gtest.h>

namespace transcoder {
namespace {

TEST(ThreadRequests, AreAnsweredByTheThreadOrWhenItEnds) {
    ThreadRequests requests;
    const auto ask = [&] { return requests.Ask([] { return 7; }, platform::kForever); };
    // Returns at once in spite of the endless limit, as nothing is open yet.
    EXPECT_EQ(ask(), ThreadRequests::kNotServed);
    requests.Open();
    // The loop below repeats its call because the asker may queue its request only after the first
    // one. With Close it makes no difference whether the request comes before or after.
    for (const bool serves : {true, false}) {
        int result = 0;
        platform::Thread asker;
        asker.Start("asker", [&] { result = ask(); });
        while (!asker.WaitForEnd(1)) serves ? requests.Serve() : requests.Close();
        EXPECT_EQ(result, serves ? 7 : ThreadRequests::kNotServed);
    }
}

TEST(ThreadRequests, AreWithdrawnWhenNobodyWaitsAnyMore) {
    ThreadRequests requests;
    requests.Open();
    int done = 0;
    const auto ask = [&](int millis) { return requests.Ask([&] { return ++done; }, millis); };
    EXPECT_EQ(ask(1), ThreadRequests::kNotServed);

    // An asker that must end doesn't wait.
    platform::Thread asker;
    int result = 0;
    asker.Start("asker", [&] { result = ask(platform::kForever); });
    // Ends the asker's endless wait, so the join below returns.
    asker.RequestStop();
    asker.WaitForEnd(platform::kForever);
    EXPECT_EQ(result, ThreadRequests::kNotServed);
    // Both requests were withdrawn, so there is nothing to run and the count stays 0.
    requests.Serve();
    EXPECT_EQ(done, 0);
}

}  // namespace
}  // namespace transcoder
