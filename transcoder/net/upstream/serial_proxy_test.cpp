#include "transcoder/net/upstream/serial_proxy.h"

#include <gtest/gtest.h>

#include "transcoder/net/upstream/test_proxy.h"

namespace transcoder {
namespace {

using namespace platform;
using enum SerialProxyResult;

const std::string kAccepted(12, '\0');
const std::string kRefused = std::string(10, '\0') + "\x05" + '\0';
const std::string kGreeting("#\2\0\0\0\0\0\4\0\0\0\0\0\0", 14);

SerialProxyResult Connect(const ScriptedProxy& proxy, std::string_view host) {
    return ConnectViaSerialProxy(proxy.client, proxy.address, host, 8001);
}

TEST(SerialProxy, AsksForAnAddressOrAName) {
    const std::string longName(70, 'n');
    const std::pair<std::string, std::string> cases[] = {
        {"10.20.30.40", std::string("#\2\0\0\0\0\2\7\0\0\12\24\36\50\x1f\x41\0", 17)},
        {"feed.example", std::string("#\2\0\0\0\0\7\x43\0\0", 10) + "feed.example" + std::string(52, '\0') +
                             "\x1f\x41" + '\0'},
        {longName,
         std::string("#\2\0\0\0\0\7\x43\0\0", 10) + longName.substr(0, 63) + '\0' + "\x1f\x41" + '\0'},
    };
    for (const auto& [host, request] : cases) {
        ScriptedProxy proxy({{kAccepted}, {kAccepted + "quotes"}});
        EXPECT_EQ(Connect(proxy, host), kConnected) << host;
        char next[10] = {};
        EXPECT_EQ(Receive(proxy.client, common::MutableRecordBytes(next)), 6);
        EXPECT_STREQ(next, "quotes");
        EXPECT_EQ(proxy.Requests(), kGreeting + request) << host;
    }
}

TEST(SerialProxy, TellsHowFarItCame) {
    const ManualClock noPauses({2024, 3, 5, 9, 20, 0});
    const Reply inTwo = {kAccepted.substr(0, 4), kAccepted.substr(4)};
    const Reply cut = {kAccepted.substr(0, 4), kAccepted.substr(0, 4), kAccepted.substr(0, 3)};
    const std::pair<std::vector<Reply>, SerialProxyResult> cases[] = {
        {{inTwo, inTwo}, kConnected},    {{}, kNoProxy},
        {{{kRefused}}, kNotGreeted},     {{cut}, kNotGreeted},
        {{{kAccepted}}, kNoProxy},       {{{kAccepted}, {kRefused}}, kServerRefused},
        {{{kAccepted}, cut}, kNoAnswer},
    };
    for (const auto& [replies, result] : cases) {
        ScriptedProxy proxy(replies);
        EXPECT_EQ(Connect(proxy, "feed"), result) << replies.size();
    }
    ScriptedProxy deaf({});
    deaf.address.port = 1;
    EXPECT_EQ(Connect(deaf, "feed"), kNoProxy);
}

TEST(SerialProxy, AStopRequestEndsTheWaitForAReply) {
    ScriptedProxy proxy({{kAccepted.substr(0, 4)}, {}});
    SerialProxyResult result = kConnected;
    Thread thread;
    thread.Start("client", [&] { result = Connect(proxy, "feed"); });
    EXPECT_FALSE(thread.WaitForEnd(20));
    const uint64_t start = TickMillis();
    thread.RequestStop();
    thread.WaitForEnd(kForever);
    EXPECT_EQ(result, kNoProxy);
    EXPECT_LT(TickMillis() - start, 900u);
}

}  // namespace
}  // namespace transcoder
