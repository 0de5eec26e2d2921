// For tests: both ends of a TCP connection over the loopback address, and the socket that accepted it.
#pragma once

#include <gtest/gtest.h>

#include "PublicLibrary/EngineLib/UnitCode/socket.h"

namespace engine {

// Connects in the constructor and closes all three sockets in the destructor. A test that closes
// one itself must set it to kNoSocket.
struct TestConnection {
    TestConnection() {
        EXPECT_EQ(MSocket::Create(listener, SocketKind::kStream), kSuccess);
        // Port 0 makes the system choose a free port, read back below for the client.
        EXPECT_EQ(platform::Bind(listener, {MSocket::IpToNumber("127.0.0.1"), 0}, true), kSuccess);
        EXPECT_EQ(MSocket::Listen(listener, 1), kSuccess);
        platform::GetLocalAddress(listener, serverAddress);
        EXPECT_EQ(MSocket::Create(client, SocketKind::kStream), kSuccess);
        // The system completes the connection in the listener's queue, so one thread can connect
        // first and accept afterwards.
        EXPECT_EQ(MSocket::Connect(client, "127.0.0.1", serverAddress.port), kSuccess);
        server = MSocket::Accept(listener, clientAddress.address, clientAddress.port);
    }
    TestConnection(const TestConnection&) = delete;
    TestConnection& operator=(const TestConnection&) = delete;
    ~TestConnection() {
        for (const SocketHandle socket : {server, client, listener}) MSocket::Close(socket);
    }

    SocketHandle listener, client, server;
    platform::SocketAddress serverAddress, clientAddress;
};

}  // namespace engine
