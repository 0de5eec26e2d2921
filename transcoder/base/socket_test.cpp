/*
 * Runs the socket layer against real sockets of the system: loopback connections to a Listener,
 * and a local pair where a full buffer is needed. Connections are made without a second thread,
 * since the system completes them in the listener's queue before anyone accepts. Only the sending
 * test starts a thread, to drain what the other end writes.
 */
#include "transcoder/base/socket.h"

#include <gtest/gtest.h>
#include <sys/socket.h>

#include <thread>

#include "platform/clock.h"

namespace transcoder {
namespace {

struct Listener {
    Listener() {
        // Port 0 lets the system pick a free one, which GetLocalAddress then reads back for the
        // clients. The socket exists already, as its initializer runs before this body.
        platform::Bind(socket, {platform::ParseAddress("127.0.0.1"), 0}, true);
        platform::Listen(socket, 5);
        platform::GetLocalAddress(socket, address);
    }
    ~Listener() { platform::CloseSocket(socket); }

    SocketHandle socket = platform::CreateSocket(platform::SocketKind::kStream);
    SocketAddress address;
};

TEST(MStreamSocket, ConnectsAndAttaches) {
    // The dotted address suits both transports, as SPX can't look up names.
    for (const Transport transport : {Transport::kTcp, Transport::kSpx}) {
        Listener listener;
        MStreamSocket client(transport);
        ASSERT_TRUE(client.Connect("127.0.0.1", listener.address.port));
        EXPECT_EQ(client.GetPeerAddress(), listener.address);

        SocketAddress clientAddress;
        MStreamSocket server(transport);
        // The server owns the accepted handle from here on and closes it in its destructor.
        ASSERT_TRUE(server.Attach(platform::Accept(listener.socket, clientAddress)));
        EXPECT_EQ(server.GetPeerAddress(), clientAddress);
        EXPECT_EQ(server.GetLocalAddress(), listener.address);

        char buffer[10];
        EXPECT_EQ(client.Send("hello", 5, 0), 5);
        EXPECT_EQ(server.Receive(buffer, sizeof(buffer)), 5);
        EXPECT_EQ(client.Close(), 1);
        EXPECT_EQ(client.GetPeerAddress(), SocketAddress());
        EXPECT_EQ(server.Receive(buffer, sizeof(buffer)), 0);
        // Close left kNoSocket behind, so receiving fails instead of giving the 0 of a closed
        // peer.
        EXPECT_EQ(client.Receive(buffer, sizeof(buffer)), kSocketError);
        EXPECT_FALSE(client.Attach(kNoSocket));
    }
}

TEST(MStreamSocket, AFailedConnectClosesTheSocketAndAnUnknownHostKeepsIt) {
    uint16_t closedPort;
    {
        // Its end closes the port again, so a connect to that number is refused.
        Listener listener;
        closedPort = listener.address.port;
    }
    MStreamSocket socket(Transport::kTcp);
    EXPECT_FALSE(socket.Connect("no..host", closedPort));
    // The socket was created before the lookup failed, and the next Connect uses it again.
    EXPECT_NE(socket.GetSocket(), kNoSocket);
    EXPECT_FALSE(socket.Connect("127.0.0.1", closedPort));
    EXPECT_EQ(socket.GetSocket(), kNoSocket);
}

TEST(MStreamSocket, SendTriesAgainWhileTheSocketWouldBlock) {
    // Unlike TCP, which moves some bytes on after a while, these stay full.
    SocketHandle ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    MStreamSocket client(Transport::kTcp);
    MStreamSocket server(Transport::kTcp);
    // The results go unchecked, as the handles are adopted even if their addresses can't be read.
    client.Attach(ends[0]);
    server.Attach(ends[1]);
    EXPECT_EQ(SocketSetNonBlocking(client.GetSocket()), 0);

    const std::string much(1 << 20, 'x');
    const int length = static_cast<int>(much.size());
    // One pass without retries: it moves what the buffer takes of the 1048576 bytes and returns
    // that part.
    const int sent = client.Send(much.data(), length, 0);
    EXPECT_GT(sent, 0);
    EXPECT_LT(sent, length);
    while (client.Send(much.data(), length, 0) > 0) continue;
    EXPECT_EQ(client.Send(much.data(), length, 0), kSocketError);
    // The buffer is still full here, so true can't mean that it is ready for writing.
    EXPECT_TRUE(SocketSelectWrite(client.GetSocket()));

    const uint64_t start = platform::TickMillis();
    // Three passes, each blocked and followed by 50 ms of sleep, make the 150 ms below.
    EXPECT_EQ(client.Send(much.data(), length, 2), 0);
    EXPECT_GE(platform::TickMillis() - start, 150u);

    std::thread reader([&] {
        std::string buffer(1 << 16, '\0');
        while (server.Receive(buffer.data(), static_cast<int>(buffer.size())) > 0) continue;
    });
    EXPECT_EQ(client.Send(much.data(), length, 100000), length);
    // Has to come before the join: the reader's loop ends only when Receive gives 0 for a closed
    // peer.
    client.Close();
    reader.join();
}

TEST(SocketSet, TakesSixtyFourSocketsOfAnyNumber) {
    MSocketSet set;
    FdSetAdd(kNoSocket, &set);
    EXPECT_FALSE(FdIsSet(kNoSocket, &set));
    // These are 65 numbers, so 5063 is the 64th and 5064 finds no place. Had kNoSocket taken one,
    // 5063 would be missing too.
    for (int socket = 5000; socket < 5065; ++socket) FdSetAdd(socket, &set);
    EXPECT_TRUE(FdIsSet(5063, &set));
    EXPECT_FALSE(FdIsSet(5064, &set));
    FdSetZero(&set);
    EXPECT_FALSE(FdIsSet(5000, &set));
}

TEST(SocketSelect, LeavesTheReadySocketsInTheSets) {
    Listener idle;
    Listener called;
    MStreamSocket client(Transport::kTcp);
    ASSERT_TRUE(client.Connect("127.0.0.1", called.address.port));

    MSocketSet read{idle.socket, called.socket};
    MSocketSet write{client.GetSocket()};
    MSocketSet exception{client.GetSocket()};
    // One readable and one writable socket make 2. The 60 s are only a limit, as both are ready
    // already.
    EXPECT_EQ(SocketSelect(0, &read, &write, &exception, 60), 2);
    EXPECT_EQ(read, MSocketSet{called.socket});
    EXPECT_EQ(write, MSocketSet{client.GetSocket()});
    EXPECT_TRUE(exception.empty());

    read = {idle.socket};
    // Nobody called this listener, so the poll finds nothing and empties the set.
    EXPECT_EQ(SocketSelectAll(&read, nullptr, nullptr, 0), 0);
    EXPECT_TRUE(read.empty());
}

TEST(SocketSelect, ChecksOfOneSocket) {
    Listener listener;
    MStreamSocket client(Transport::kTcp);
    ASSERT_TRUE(client.Connect("127.0.0.1", listener.address.port));
    const SocketHandle socket = client.GetSocket();
    EXPECT_FALSE(SocketHasError(socket));
    EXPECT_TRUE(SocketSelectRead(socket));
    client.Close();
    // The first is a number that was valid until the Close, the second never names a socket.
    for (const SocketHandle gone : {socket, kNoSocket}) {
        EXPECT_TRUE(SocketHasError(gone));
        EXPECT_FALSE(SocketSelectRead(gone));
        EXPECT_FALSE(SocketSelectWrite(gone));
        EXPECT_NE(SocketSetBlocking(gone), 0);
    }
}

}  // namespace
}  // namespace transcoder
