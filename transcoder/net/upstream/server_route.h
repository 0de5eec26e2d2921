// The connection to an upstream server: straight, or through one of four kinds of proxy.
#pragma once

#include <cstdint>
#include <string>

#include "common/wire/http_proxy.h"
#include "platform/sockets.h"

namespace transcoder {

// As "l2mdx.ini" has it in the key Enable of section [Proxy]. Any other number is no proxy.
enum class ProxyKind { kNone = 0, kSocks5 = 1, kSocks4 = 2, kSerialPort = 3, kHttp = 4 };

struct ProxySettings {
    ProxyKind kind = ProxyKind::kNone;
    std::string host;
    uint16_t port = 0;
    // Only SOCKS5 has a login; none without a user.
    std::string user;
    std::string password;
};

struct ServerRoute {
    std::string host;
    uint16_t port = 0;
    ProxySettings proxy;
    // What the socket holds until it is read.
    int receiveBytes = 0;
};

// A new socket in non-blocking mode, which is the caller's, or a failure. Says what a proxy has refused. The
// function is that of the HTTP proxies; without it they can't be used.
platform::Result ConnectToServer(const ServerRoute& route, common::HttpInit httpInit);

}  // namespace transcoder
