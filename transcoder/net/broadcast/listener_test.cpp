#include "transcoder/net/broadcast/listener.h"

#include <gmock/gmock.h>

#include "platform/clock.h"
#include "platform/test_wait.h"
#include "transcoder/net/broadcast/test_network.h"

namespace transcoder {
namespace {

using platform::Eventually;

struct ListeningStation : TestStation {
    ListeningStation(const BroadcastSettings& settings, uint16_t port)
        : TestStation(settings),
          listener(settings, state, port, [](const common::LanStatus&) { return false; }) {
        sender.SetBroadcastCaster(TestNetwork::OpenCaster(port));
    }

    bool HasHeard(uint64_t records) const {
        return Eventually([&] { return listener.GetWatch().GetRecordCount() == records; });
    }

    CListener listener;
};

class ListenerTest : public testing::Test {
protected:
    const TestNetwork network_;
    platform::ManualClock clock_{{2024, 3, 5, 9, 30, 0}};
    TestPort port_;
};

TEST_F(ListenerTest, SpareTakesOverAndStepsBack) {
    port_.Share();
    ListeningStation first({.RunStamp = 1}, port_.Number());
    ListeningStation spare({.MDXMODE = WorkMode::kHotStandby, .RunStamp = 2}, port_.Number());
    ASSERT_TRUE(spare.listener.Open());
    first.sender.BroadcastStatus();
    ASSERT_TRUE(spare.HasHeard(4));
    EXPECT_FALSE(spare.sender.BroadcastStatus());

    clock_.Advance(10000);
    ASSERT_TRUE(Eventually([&] { return spare.state.g_nStandbyState == kStandbyTakeOver; }));
    spare.state.g_nStandbyState = kStandbyRunning;
    EXPECT_TRUE(spare.sender.BroadcastStatus());
    ASSERT_TRUE(spare.HasHeard(8));
    EXPECT_EQ(spare.state.g_nStandbyState, kStandbyRunning);

    first.sender.BroadcastStatus();
    ASSERT_TRUE(Eventually([&] { return !spare.state.g_bBroadcastOn && spare.state.g_nStandbyState == 0; }));
    EXPECT_FALSE(spare.sender.BroadcastStatus());
}

TEST_F(ListenerTest, ListenersOfOneMachineAllHearAndOutliveStrayDatagrams) {
    port_.Share();
    ListeningStation first({.RunStamp = 1}, port_.Number());
    ListeningStation followers[] = {{{.MDXMODE = WorkMode::kFollower, .RunStamp = 2}, port_.Number()},
                                    {{.MDXMODE = WorkMode::kFollower, .RunStamp = 3}, port_.Number()}};
    for (ListeningStation& follower : followers) ASSERT_TRUE(follower.listener.Open());

    for (const size_t size : {0, 127, 2000})
        network_.OpenCaster(port_.Number())->Send(common::BytesOf(std::string(size, 'x')));
    first.sender.SetMarketFlag(kShenzhen, MarketFlag::kInSession);
    first.sender.BroadcastStatus();
    for (ListeningStation& follower : followers)
        EXPECT_TRUE(Eventually([&] { return follower.state.g_nPartnerState == kPartnerInSession; }));
}

TEST_F(ListenerTest, PortOfAnotherProgramIsLoggedAndStartsNoThread) {
    ListeningStation spare({.MDXMODE = WorkMode::kHotStandby}, port_.Number());
    const auto threads = [] {
        std::string names;
        MThread::DumpThreads([&](const char* text) { names += text; });
        return names;
    };
    EXPECT_FALSE(spare.listener.Open());
    EXPECT_THAT(network_.Errors(), testing::HasSubstr(" 开启监听接收端口失败,端口["));
    EXPECT_EQ(threads(), "");

    port_.Share();
    EXPECT_TRUE(spare.listener.Open());
    EXPECT_THAT(threads(), testing::HasSubstr("[listen]"));
    spare.listener.Close();
    EXPECT_EQ(threads(), "");
}

}  // namespace
}  // namespace transcoder
