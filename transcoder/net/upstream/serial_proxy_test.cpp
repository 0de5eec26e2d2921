#include "transcoder/net/upstream/serial_proxy.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "platform/threads.h"

namespace transcoder {
namespace {

using namespace platform;
using enum SerialProxyResult;

const std::string kAccepted(12, '\0');
const std::string kRefused = std::string(10, '\0') + "\x05" + '\0';
const std::string kGreeting("#\2\0\0\0\0\0\4\0\0\0\0\0\0", 14);

// The pieces of its reply to one request.
using Reply = std::vector<std::string>;

// Answers each request that comes with the next reply, then closes.
class ScriptedProxy {
public:
    explicit ScriptedProxy(std::vector<Reply> replies) {
        Bind(listener_, address, false);
        Listen(listener_, 1);
        GetLocalAddress(listener_, address);
        thread_.Start("proxy", [=, this] { Serve(replies); });
    }
    ~ScriptedProxy() {
        thread_.RequestStop();
        thread_.WaitForEnd(kForever);
        CloseSocket(client);
        CloseSocket(listener_);
    }

    SerialProxyResult Connect(std::string_view host) {
        return ConnectViaSerialProxy(client, address, host, 8001);
    }
    // All that the client sent.
    std::string Requests() {
        thread_.WaitForEnd(kForever);
        return requests_;
    }

    SocketAddress address{ParseAddress("127.0.0.1"), 0};
    const SocketHandle client = CreateSocket(SocketKind::kStream);

private:
    void Serve(const std::vector<Reply>& replies) {
        SocketAddress peer;
        const Result connection = Accept(listener_, peer);
        if (Failed(connection)) return;
        for (const Reply& reply : replies) {
            char request[100];
            const Result size = Receive(connection, common::MutableRecordBytes(request));
            requests_.append(request, std::max(size, 0));
            SendPieces(connection, reply);
        }
        CloseSocket(connection);
    }
    // Each behind the pause that the client makes after the one before.
    static void SendPieces(SocketHandle connection, const Reply& reply) {
        for (const std::string& piece : reply) {
            const uint64_t sent = TickMillis();
            Send(connection, common::BytesOf(piece));
            while (&piece != &reply.back() && TickMillis() == sent && !StopRequested()) Yield();
        }
    }

    const SocketHandle listener_ = CreateSocket(SocketKind::kStream);
    std::string requests_;
    Thread thread_;
};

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
        EXPECT_EQ(proxy.Connect(host), kConnected) << host;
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
        EXPECT_EQ(proxy.Connect("feed"), result) << replies.size();
    }
    ScriptedProxy deaf({});
    deaf.address.port = 1;
    EXPECT_EQ(deaf.Connect("feed"), kNoProxy);
}

TEST(SerialProxy, AStopRequestEndsTheWaitForAReply) {
    ScriptedProxy proxy({{kAccepted.substr(0, 4)}, {}});
    SerialProxyResult result = kConnected;
    Thread thread;
    thread.Start("client", [&] { result = proxy.Connect("feed"); });
    EXPECT_FALSE(thread.WaitForEnd(20));
    const uint64_t start = TickMillis();
    thread.RequestStop();
    thread.WaitForEnd(kForever);
    EXPECT_EQ(result, kNoProxy);
    EXPECT_LT(TickMillis() - start, 900u);
}

}  // namespace
}  // namespace transcoder
