#include "platform/sockets.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/socket.h>

#include <functional>
#include <thread>

#include "platform/files.h"
#include "platform/threads.h"

namespace platform {
namespace {

constexpr int kLongMillis = 60000;
const uint32_t kLoopback = ParseAddress("127.0.0.1");
const std::string kMuch(16 << 20, 'x');

struct Socket {
    explicit Socket(Result created) : handle(created) {}
    explicit Socket(SocketKind kind) : Socket(CreateSocket(kind)) {}
    ~Socket() { Close(); }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;
    void Close() {
        if (handle != kNoSocket) CloseSocket(handle);
        handle = kNoSocket;
    }
    operator SocketHandle() const { return handle; }

    SocketHandle handle;
};

struct Listener : Socket {
    explicit Listener(int backlog = 5) : Socket(SocketKind::kStream) {
        EXPECT_EQ(Bind(*this, {kLoopback, 0}, true), kSuccess);
        EXPECT_EQ(Listen(*this, backlog), kSuccess);
        EXPECT_EQ(GetLocalAddress(*this, address), kSuccess);
    }

    SocketAddress address;
};

struct Connection {
    Listener listener;
    Socket client{SocketKind::kStream};
    Result connected = Connect(client, listener.address);
    SocketAddress clientAddress;
    Socket server{Accept(listener, clientAddress)};
};

// A sender without room for another byte. TCP would still move some on after a while.
struct FullSender {
    FullSender() {
        socketpair(AF_UNIX, SOCK_STREAM, 0, ends);
        SetBlocking(ends[0], false);
        while (Send(ends[0], common::BytesOf(kMuch)) > 0) continue;
        SetBlocking(ends[0], true);
    }
    ~FullSender() {
        for (const SocketHandle end : ends) CloseSocket(end);
    }
    operator SocketHandle() const { return ends[0]; }

    SocketHandle ends[2];
};

std::string ReceiveText(SocketHandle socket) {
    std::string text(100, '\0');
    text.resize(std::max(0, Receive(socket, common::MutableBytesOf(text.data(), text.size()))));
    return text;
}

TEST(Sockets, AConnectionCarriesBytesUntilThePeerCloses) {
    Connection connection;
    ASSERT_EQ(connection.connected, kSuccess);
    SocketAddress address;
    EXPECT_EQ(GetPeerAddress(connection.client, address), kSuccess);
    EXPECT_EQ(address, connection.listener.address);
    EXPECT_EQ(GetLocalAddress(connection.client, address), kSuccess);
    EXPECT_EQ(address, connection.clientAddress);

    EXPECT_EQ(Send(connection.client, common::BytesOf("hello")), 5);
    EXPECT_EQ(ReceiveText(connection.server), "hello");

    connection.client.Close();
    uint8_t byte;
    EXPECT_EQ(Receive(connection.server, {&byte, 1}), 0);
    // The first is answered with a reset, the next ones must not raise a signal.
    Result sent = 1;
    while (!Failed(sent)) sent = Send(connection.server, common::BytesOf("x"));
    EXPECT_NE(sent, kWouldBlock);
}

TEST(Sockets, ABlockingSendMovesAllAndANonBlockingOneWhatHasRoom) {
    Connection connection;
    SetBlocking(connection.client, false);
    const Result sent = Send(connection.client, common::BytesOf(kMuch));
    EXPECT_GT(sent, 0);
    EXPECT_LT(sent, static_cast<Result>(kMuch.size()));
    SetBlocking(connection.client, true);

    size_t received = 0;
    std::thread reader([&] {
        std::string buffer(1 << 16, '\0');
        Result moved;
        while ((moved = Receive(connection.server, common::MutableBytesOf(buffer.data(), buffer.size()))) > 0)
            received += static_cast<size_t>(moved);
    });
    EXPECT_EQ(Send(connection.client, common::BytesOf(kMuch)), static_cast<Result>(kMuch.size()));
    connection.client.Close();
    reader.join();
    EXPECT_EQ(received, kMuch.size() + static_cast<size_t>(sent));
}

TEST(Sockets, TimeoutsEndBlockingCalls) {
    Connection connection;
    uint8_t byte;
    SetReceiveTimeout(connection.server, 20);
    EXPECT_EQ(Receive(connection.server, {&byte, 1}), kTimedOut);
    SetBlocking(connection.server, false);
    EXPECT_EQ(Receive(connection.server, {&byte, 1}), kWouldBlock);

    FullSender sender;
    SetSendTimeout(sender, 20);
    EXPECT_EQ(Send(sender, common::BytesOf("x")), kTimedOut);
}

TEST(Sockets, AStopRequestEndsEveryWait) {
    Connection connection;
    FullSender sender;
    Socket datagrams(SocketKind::kDatagram);
    Bind(datagrams, {kLoopback, 0}, false);
    // Its queue has room for one connection that nobody accepts.
    Listener full(0);
    Socket waiting(SocketKind::kStream);
    ASSERT_EQ(Connect(waiting, full.address), kSuccess);
    Socket late(SocketKind::kStream);
    EXPECT_EQ(Connect(late, full.address, 20), kTimedOut);
    Socket later(SocketKind::kStream);

    uint8_t byte;
    SocketAddress peer;
    SocketWait wait{.socket = connection.server, .write = false};
    const std::pair<const char*, std::function<Result()>> calls[] = {
        {"Connect", [&] { return Connect(later, full.address, kLongMillis); }},
        {"Accept", [&] { return Accept(connection.listener, peer); }},
        {"Send", [&] { return Send(sender, common::BytesOf("x")); }},
        {"Receive",
         [&] {
             return Receive(connection.client, {&byte, 1});
         }},
        {"ReceiveFrom",
         [&] {
             return ReceiveFrom(datagrams, {&byte, 1}, peer);
         }},
        {"WaitForSockets",
         [&] {
             return WaitForSockets({&wait, 1}, kLongMillis);
         }},
    };
    for (const auto& [name, call] : calls) {
        Result result = kSuccess;
        Thread thread;
        thread.Start("waiter", [&] { result = call(); });
        EXPECT_FALSE(thread.WaitForEnd(20)) << name;
        thread.RequestStop();
        ASSERT_TRUE(thread.WaitForEnd(kLongMillis / 2)) << name;
        EXPECT_EQ(result, kInterrupted) << name;
    }
}

TEST(Sockets, ClosingASocketEndsItsConnectionUnderAWaitingThread) {
    Connection connection;
    std::thread waiter([&] {
        SocketWait wait{.socket = connection.server, .read = true};
        WaitForSockets({&wait, 1}, kLongMillis);
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    CloseSocket(connection.server);
    SetReceiveTimeout(connection.client, kLongMillis / 2);
    uint8_t byte;
    EXPECT_EQ(Receive(connection.client, {&byte, 1}), 0);
    waiter.join();
    connection.server.handle = kNoSocket;
}

TEST(Sockets, ReceiversOfOneMachineShareABroadcastPort) {
    Socket first(SocketKind::kDatagram);
    Socket second(SocketKind::kDatagram);
    ASSERT_EQ(Bind(first, {kAnyAddress, 0}, true), kSuccess);
    SocketAddress local;
    GetLocalAddress(first, local);
    ASSERT_EQ(Bind(second, local, true), kSuccess);

    Socket sender(SocketKind::kDatagram);
    const SocketAddress everybody{ParseAddress("127.255.255.255"), local.port};
    EXPECT_EQ(SendTo(sender, common::BytesOf("quote"), everybody), kAccessDenied);
    EXPECT_EQ(EnableBroadcast(sender), kSuccess);
    EXPECT_EQ(SendTo(sender, common::BytesOf("quote"), everybody), 5);
    SocketAddress senderAddress;
    GetLocalAddress(sender, senderAddress);
    for (const SocketHandle receiver : {first.handle, second.handle}) {
        SetReceiveTimeout(receiver, kLongMillis);
        char buffer[100];
        SocketAddress peer;
        EXPECT_EQ(ReceiveFrom(receiver, common::MutableBytesOf(buffer, sizeof(buffer)), peer), 5);
        EXPECT_EQ(std::string(buffer, 5), "quote");
        EXPECT_EQ(peer, (SocketAddress{kLoopback, senderAddress.port}));
    }
}

TEST(Sockets, WaitsTellWhichSocketsAreReady) {
    constexpr int kHighNumber = 1500;
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = std::max<rlim_t>(limit.rlim_cur, kHighNumber + 1);
    ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &limit), 0);
    Connection connection;
    Socket high(fcntl(connection.server, F_DUPFD_CLOEXEC, kHighNumber));
    ASSERT_GE(high.handle, kHighNumber);

    SocketWait waits[] = {
        {.read = true}, {.socket = connection.client, .read = true}, {.socket = high, .read = true}};
    EXPECT_EQ(WaitForSockets(waits, 0), 0);
    Send(connection.client, common::BytesOf("x"));
    EXPECT_EQ(WaitForSockets(waits, kLongMillis), 1);
    EXPECT_FALSE(waits[1].canRead);
    EXPECT_TRUE(waits[2].canRead);
    waits[1].write = true;
    EXPECT_EQ(WaitForSockets(waits, 0), 2);
    EXPECT_TRUE(waits[1].canWrite);
    EXPECT_FALSE(waits[2].canWrite);

    connection.client.Close();
    EXPECT_EQ(WaitForSockets(waits, 0), kNotOpen);
}

TEST(Sockets, AnAbortedConnectionFails) {
    Connection connection;
    AbortSocket(connection.client);
    connection.client.handle = kNoSocket;
    SocketWait wait{.socket = connection.server};
    EXPECT_EQ(WaitForSockets({&wait, 1}, kLongMillis), 1);
    EXPECT_TRUE(wait.failed);
    uint8_t byte;
    EXPECT_EQ(Receive(connection.server, {&byte, 1}), SystemError(ECONNRESET));
}

TEST(Sockets, HostsAndAddresses) {
    EXPECT_EQ(AddressText(ParseAddress("10.20.30.40")), "10.20.30.40");
    EXPECT_EQ(ParseAddress("10.20.30.400"), kNoAddress);
    EXPECT_EQ(ResolveHost("10.20.30.40"), ParseAddress("10.20.30.40"));
    // Without this file a machine knows no names.
    if (Exists("/etc/hosts")) {
        EXPECT_EQ(ResolveHost("localhost"), kLoopback);
    }
    EXPECT_EQ(ResolveHost("no..host"), kNoAddress);
}

}  // namespace
}  // namespace platform
