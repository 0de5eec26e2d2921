#include "platform/ready_set.h"

#include <gtest/gtest.h>
#include <sys/socket.h>

#include <atomic>
#include <set>

#include "platform/test_wait.h"
#include "platform/threads.h"

namespace platform {
namespace {

struct SocketPair {
    SocketPair() { socketpair(AF_UNIX, SOCK_STREAM, 0, ends); }
    ~SocketPair() {
        for (const SocketHandle end : ends) CloseSocket(end);
    }
    void SendByte() { EXPECT_EQ(Send(ends[1], common::BytesOf("x")), 1); }

    SocketHandle ends[2];
};

struct ReadySetTest : testing::Test {
    // "7r 8rw" for those found ready, by their keys.
    std::string Ready() {
        ReadySocket ready[10];
        std::set<std::string> texts;
        for (int left = set.Wait(ready, 0); left-- > 0;)
            texts.insert(std::to_string(ready[left].key) + (ready[left].canRead ? "r" : "") +
                         (ready[left].canWrite ? "w" : ""));
        std::string all;
        for (const std::string& text : texts) all += (all.empty() ? "" : " ") + text;
        return all;
    }

    ReadySet set;
    SocketPair first, second;
    const Result opened = set.Open();
};

TEST_F(ReadySetTest, KeepsItsSocketsAndWhatTheyAreWatchedFor) {
    ASSERT_EQ(opened, kSuccess);
    ASSERT_EQ(set.Add(first.ends[0], 7, true, false), kSuccess);
    ASSERT_EQ(set.Add(second.ends[0], uint64_t{8} << 40, true, true), kSuccess);
    EXPECT_EQ(Ready(), "8796093022208w");
    EXPECT_EQ(set.Change(second.ends[0], 8, true, false), kSuccess);
    EXPECT_EQ(Ready(), "");

    first.SendByte();
    second.SendByte();
    for (int wait = 0; wait < 2; ++wait) EXPECT_EQ(Ready(), "7r 8r");
    ReadySocket one[1];
    EXPECT_EQ(set.Wait(one, 0), 1);

    EXPECT_EQ(set.Change(first.ends[0], 7, false, false), kSuccess);
    EXPECT_EQ(set.Remove(second.ends[0]), kSuccess);
    EXPECT_EQ(Ready(), "");
    shutdown(first.ends[0], SHUT_RDWR);
    EXPECT_EQ(Ready(), "7r");
    EXPECT_TRUE(Failed(set.Change(second.ends[0], 8, true, false)));
}

TEST_F(ReadySetTest, AWaitEndsByASocketAWakeOrAStopRequest) {
    set.Add(first.ends[0], 7, true, false);
    std::atomic<int> waits = 0;
    std::atomic<Result> last = -1;
    Thread waiting;
    waiting.Start("waiting", [&] {
        ReadySocket ready[10];
        while (last != kInterrupted) {
            last = set.Wait(ready, kForever);
            if (last == 1) set.Change(first.ends[0], 7, false, false);
            ++waits;
        }
    });
    const auto comesBack = [&](int count, Result result) {
        EXPECT_TRUE(Eventually([&] { return waits >= count; }));
        EXPECT_EQ(last, result);
    };
    first.SendByte();
    comesBack(1, 1);
    set.Wake();
    comesBack(2, 0);
    waiting.RequestStop();
    comesBack(3, kInterrupted);

    // A wake that nobody waited for stays for the next wait.
    set.Wake();
    ReadySocket ready[1];
    EXPECT_EQ(set.Wait(ready, kForever), 0);
}

}  // namespace
}  // namespace platform
