#include "transcoder/net/upstream/server_route.h"

#include <gmock/gmock.h>

#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "transcoder/base/log.h"
#include "transcoder/net/upstream/test_proxy.h"

namespace transcoder {
namespace {

using namespace std::string_literals;

// The name would be another host's if it were cut.
const std::string kServerName = "quotes-of-the-second-data-centre.broker.example";

int OpenByHttp(const char* host, int port, const char* proxyAddress, int proxyPort, int version) {
    EXPECT_EQ(host, kServerName);
    EXPECT_EQ(port, 8001);
    EXPECT_EQ(version, 1);
    const platform::SocketHandle socket = platform::CreateSocket(platform::SocketKind::kStream);
    const platform::SocketAddress proxy{platform::ParseAddress(proxyAddress),
                                        static_cast<uint16_t>(proxyPort)};
    EXPECT_FALSE(platform::Failed(platform::Connect(socket, proxy)));
    return socket;
}

TEST(ServerRoute, LeadsThroughTheProxyOfTheSettings) {
    const platform::TestFolder folder;
    CreateLogDirectory();
    const std::string accepted(12, '\0');
    struct Case {
        int proxy;
        std::string server;
        std::vector<Reply> replies;
        std::string firstRequest;
        const char* refusal;
    };
    const Case cases[] = {
        {1,
         "10.20.30.40",
         {{"\5\0"s},
          {"\5\0\0\1"
           "123456"s}},
         "\5\1",
         "通过SOCK5代理服务器连接失败"},
        {2, "10.20.30.40", {{"\0Z123456"s}}, "\4\1", "通过SOCK4代理服务器连接失败"},
        {3, kServerName, {{accepted}, {accepted}}, "#", "连接到代理服务器失败(通过Zelvorin串口代理)"},
        {4, kServerName, {{"by HTTP"}}, "", "通过HTTP代理服务器连接失败"},
        {0, "127.0.0.1", {{"straight"}}, "", ""},
        {5, "127.0.0.1", {{"straight"}}, "", ""},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.proxy);
        ScriptedProxy peer(one.replies);
        const uint16_t peerPort = peer.address.port;
        ServerRoute route{.host = one.server,
                          .port = one.server == "127.0.0.1" ? peerPort : uint16_t{8001},
                          .proxy = {ProxyKind{one.proxy}, "127.0.0.1", peerPort, "", ""},
                          .receiveBytes = 1 << 20};
        const platform::Result socket = ConnectToServer(route, OpenByHttp);
        ASSERT_FALSE(platform::Failed(socket));
        platform::CloseSocket(socket);
        EXPECT_TRUE(peer.Requests().starts_with(one.firstRequest));

        // Nobody listens any more.
        route.proxy.port = route.port = 1;
        EXPECT_TRUE(platform::Failed(ConnectToServer(route, nullptr)));
        EXPECT_THAT(platform::ReadWhole(LogPathOf(kLogError)), testing::HasSubstr(one.refusal));
    }
}

TEST(ServerRoute, TellsOfAServerThatTheSerialProxyCantReach) {
    const platform::TestFolder folder;
    CreateLogDirectory();
    const ScriptedProxy proxy({{std::string(12, '\0')}, {std::string(10, '\0') + "\5" + '\0'}});
    const ServerRoute route{.host = kServerName,
                            .port = 8001,
                            .proxy = {ProxyKind::kSerialPort, "127.0.0.1", proxy.address.port, "", ""}};
    EXPECT_TRUE(platform::Failed(ConnectToServer(route, nullptr)));
    EXPECT_THAT(platform::ReadWhole(LogPathOf(kLogError)),
                testing::HasSubstr("连接到服务器失败(通过Zelvorin串口代理)"));
    EXPECT_EQ(ConnectToServer({.host = "no..host", .port = 8001, .proxy = {}}, nullptr), kNoServerAddress);
}

}  // namespace
}  // namespace transcoder
