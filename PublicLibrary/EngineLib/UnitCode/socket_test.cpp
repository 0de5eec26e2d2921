/*
 * Exercises the socket functions on real loopback connections, most of which TestConnection sets
 * up. The cases cover connecting, binding, waiting, whole transfers and the ways in which these
 * end: a time-out, a closed or reset connection, or a stop request. Where a test closes an end
 * itself, it puts kNoSocket in its place, because the fixture's destructor closes all three
 * sockets again and the number might by then belong to another one.
 */
#include "PublicLibrary/EngineLib/UnitCode/socket.h"

#include <gtest/gtest.h>

#include <utility>

#include "PublicLibrary/EngineLib/UnitCode/test_connection.h"
#include "platform/clock.h"
#include "platform/threads.h"

namespace engine {
namespace {

using common::BytesOf;
using namespace std::string_view_literals;

// Long enough that reaching it means a failure, yet a broken test still ends.
constexpr int kLongMillis = 60000;

TEST(MSocket, ResolvesHosts) {
    const std::pair<const char*, std::string_view> cases[] = {{"127.1", "127.1"}, {"no..host", ""}, {"", ""}};
    for (const auto& [host, text] : cases) EXPECT_EQ(MSocket::ResolveHost(host).GetBuffer(), text) << host;
}

TEST(MSocket, ConnectsAndAccepts) {
    TestConnection link;
    platform::SocketAddress client;
    platform::GetLocalAddress(link.client, client);
    EXPECT_EQ(link.clientAddress, client);

    // The only connection has been accepted already, so a blocking Accept would wait here for
    // another.
    MSocket::SetNonBlocking(link.listener);
    EXPECT_EQ(MSocket::Accept(link.listener, client.address, client.port), kNoSocket);

    // With the listener gone, nobody answers at its port, which makes the later connection attempt
    // refused.
    MSocket::Close(std::exchange(link.listener, kNoSocket));
    SocketHandle late;
    MSocket::Create(late, SocketKind::kStream);
    EXPECT_EQ(MSocket::Connect(late, "no..host", link.serverAddress.port), platform::kUnknownHost);
    EXPECT_EQ(MSocket::Connect(late, "127.0.0.1", link.serverAddress.port),
              platform::SystemError(ECONNREFUSED));
    EXPECT_EQ(MSocket::Close(late), kSuccess);
}

TEST(MSocket, AServerGetsItsPortAgainButADatagramPortIsNotShared) {
    // The temporary is gone at the end of this statement. It closes the accepting end first, and
    // TCP keeps the port in its waiting state after that, so the Bind below needs the reuse of
    // addresses.
    const uint16_t justClosed = TestConnection().serverAddress.port;
    SocketHandle server, first, second;
    MSocket::Create(server, SocketKind::kStream);
    EXPECT_EQ(MSocket::Bind(server, justClosed), kSuccess);

    MSocket::Create(first, SocketKind::kDatagram);
    MSocket::Create(second, SocketKind::kDatagram);
    // Port 0 lets the system choose a free one, which is then read back for the second socket.
    EXPECT_EQ(MSocket::Bind(first, 0), kSuccess);
    platform::SocketAddress taken;
    platform::GetLocalAddress(first, taken);
    EXPECT_EQ(MSocket::Bind(second, taken.port), platform::SystemError(EADDRINUSE));
    for (const SocketHandle socket : {server, first, second}) MSocket::Close(socket);
}

TEST(MSocket, SelectGivesOneOnlyWhenASocketIsReady) {
    TestConnection link;
    SocketSet read{link.server};
    EXPECT_EQ(MSocket::Select(link.server, &read, nullptr, nullptr, 10), platform::kTimedOut);
    EXPECT_TRUE(read.empty());

    SocketSet write{link.client, link.server};
    // The refusal comes before the sets are touched, so the next call still finds both sockets in
    // this one.
    EXPECT_EQ(MSocket::Select(kNoSocket, nullptr, &write, nullptr, 0), -1);
    EXPECT_EQ(MSocket::Select(link.server, nullptr, &write, nullptr, 0), kSuccess);

    MSocket::Send(link.client, BytesOf("x"));
    // The client has sent and received nothing, so only the server's end may remain in the set.
    read = {link.client, link.server};
    EXPECT_EQ(MSocket::Select(link.server, &read, nullptr, nullptr, kLongMillis), kSuccess);
    EXPECT_EQ(read, SocketSet{link.server});
}

TEST(MSocket, OnlyTimeOutsUseUpTries) {
    TestConnection link;
    uint8_t buffer[4];
    // Without a try nothing is sent: the text read below starts with "a", not with "lost".
    EXPECT_EQ(MSocket::SendAll(link.client, BytesOf("lost"), 0), kSocketTimeout);
    EXPECT_EQ(MSocket::SendAll(link.client, {}, 0), 0);
    platform::Thread slowPeer;
    slowPeer.Start("peer", [&] {
        for (const char* piece : {"a", "bc", "de"}) {
            platform::SleepReal(10);
            MSocket::SendAll(link.client, BytesOf(piece), 1);
        }
    });
    // The pieces make five bytes, of which the buffer takes "a", "bc" and "d". No time-out is set
    // yet, so the pauses between them cost no try.
    EXPECT_EQ(MSocket::RecvAll(link.server, buffer, 1), 4);
    EXPECT_EQ(common::TextOf(buffer), "abcd");

    MSocket::SetRecvTimeout(link.server, 40);
    const uint64_t start = platform::TickMillis();
    // The "e" left over counts as progress. After it come three time-outs of 40 ms, about 120 ms
    // in all, so a single time-out would fail the check for more than 100.
    EXPECT_EQ(MSocket::RecvAll(link.server, buffer, 3), kSocketTimeout);
    EXPECT_GT(platform::TickMillis() - start, 100u);

    MSocket::SetSendTimeout(link.client, 10);
    // Nobody reads at the other end, so 64 MB overfill the socket buffers and the rest runs into
    // the time-outs.
    EXPECT_EQ(MSocket::SendAll(link.client, std::vector<uint8_t>(64 << 20), 2), kSocketTimeout);
}

TEST(MSocket, TheEndOfAConnectionEndsATransfer) {
    uint8_t buffer[4];
    TestConnection closed;
    MSocket::Send(closed.client, BytesOf("ab"));
    MSocket::Close(std::exchange(closed.client, kNoSocket));
    // Two bytes arrive before the end, but the result is 0 and not 2.
    EXPECT_EQ(MSocket::RecvAll(closed.server, buffer, 3), 0);

    TestConnection reset;
    MSocket::CloseAbort(std::exchange(reset.client, kNoSocket));
    // The order matters: the first call after the reset reports it and takes the error off the
    // socket, and sending then finds a broken pipe.
    EXPECT_EQ(MSocket::RecvAll(reset.server, buffer, 3), platform::SystemError(ECONNRESET));
    EXPECT_EQ(MSocket::SendAll(reset.server, buffer, 3), platform::SystemError(EPIPE));

    EXPECT_EQ(MSocket::Close(kNoSocket), -1);
    EXPECT_EQ(MSocket::CloseAbort(kNoSocket), 0);
}

TEST(MSocket, AStopRequestEndsTheWaits) {
    TestConnection link;
    platform::Thread thread;
    thread.Start("waiter", [&] {
        SocketSet read{link.server};
        uint8_t buffer[1];
        // Select cuts this to INT32_MAX milliseconds, more than 24 days, so only the stop request
        // can end it.
        EXPECT_EQ(MSocket::Select(link.server, &read, nullptr, nullptr, UINT32_MAX), platform::kInterrupted);
        // The request outlasts the first wait and ends this one as well.
        EXPECT_EQ(MSocket::RecvAll(link.server, buffer, INT32_MAX), platform::kInterrupted);
    });
    EXPECT_FALSE(thread.WaitForEnd(20));
    thread.RequestStop();
    EXPECT_TRUE(thread.WaitForEnd(kLongMillis));
}

TEST(MSocket, BytesForLogs) {
    // Covers the limits 0x1E and 0x1F, 0x7E and 0x7F, a pair of high bytes, and a high byte before
    // a letter or at the end. The two empty rows differ in their pointer: one points into a text,
    // the other is null.
    const struct {
        std::string_view bytes, hex, text;
    } cases[] = {
        {"A\x1F\r\xB0\xA1", "411F0DB0A1", "A\x1F.\xB0\xA1"},
        {"\0\x1E~\x7F"sv, "001E7E7F", "..~."},
        {"\xB0z\xB0\xA1\xB0", "B07AB0A1B0", ".z\xB0\xA1."},
        {"not mine"sv.substr(0, 0), "", ""},
        {{}, "", ""},
    };
    for (const auto& [bytes, hex, text] : cases) {
        EXPECT_EQ(MSocket::BytesToHex(BytesOf(bytes)).GetBuffer(), hex);
        EXPECT_EQ(MSocket::BytesToText(BytesOf(bytes)).GetBuffer(), text);
    }
}

}  // namespace
}  // namespace engine
