#include "transcoder/net/upstream/server_route.h"

#include "transcoder/base/log.h"
#include "transcoder/net/upstream/serial_proxy.h"
#include "transcoder/net/upstream/socks_proxy.h"

namespace transcoder {
namespace {

using platform::SocketHandle;

constexpr int kConnectMillis = 5000;
constexpr int kHttpVersion = 1;

bool Tell(const char* failure) {
    WriteLog(kLogError, failure);
    return false;
}

bool ConnectStraight(SocketHandle socket, const ServerRoute& route) {
    const uint32_t address = platform::ResolveHost(route.host);
    if (address == platform::kNoAddress) return Tell("解析IP失败!");
    return !platform::Failed(platform::Connect(socket, {address, route.port}, kConnectMillis));
}

bool ConnectBySerialPort(SocketHandle socket, const platform::SocketAddress& proxy,
                         const ServerRoute& route) {
    const SerialProxyResult result = ConnectViaSerialProxy(socket, proxy, route.host, route.port);
    if (result == SerialProxyResult::kConnected) return true;
    return Tell(result == SerialProxyResult::kServerRefused ? "连接到服务器失败(通过Zelvorin串口代理)"
                                                            : "连接到代理服务器失败(通过Zelvorin串口代理)");
}

bool Connect(SocketHandle socket, const ServerRoute& route) {
    const auto proxyAddress = [&] {
        return platform::SocketAddress{platform::ResolveHost(route.proxy.host), route.proxy.port};
    };
    const auto check = [](SocksResult result, const char* failure) {
        return result == SocksResult::kConnected || Tell(failure);
    };
    switch (route.proxy.kind) {
        case ProxyKind::kSocks5:
            return check(ConnectSocks5(socket, proxyAddress(), route.host, route.port,
                                       {route.proxy.user, route.proxy.password}),
                         "通过SOCK5代理服务器连接失败");
        case ProxyKind::kSocks4:
            return check(ConnectSocks4(socket, proxyAddress(), route.host, route.port),
                         "通过SOCK4代理服务器连接失败");
        case ProxyKind::kSerialPort:
            return ConnectBySerialPort(socket, proxyAddress(), route);
        default:
            return ConnectStraight(socket, route);
    }
}

SocketHandle ConnectByHttp(const ServerRoute& route, common::HttpInit httpInit) {
    const std::string proxy = platform::ResolveHostAddress(route.proxy.host);
    const SocketHandle socket =
        httpInit ? httpInit(route.host.c_str(), route.port, proxy.c_str(), route.proxy.port, kHttpVersion)
                 : platform::kNoSocket;
    if (socket < 0) {
        Tell("通过HTTP代理服务器连接失败");
        return platform::kNoSocket;
    }
    platform::SetReceiveBuffer(socket, route.receiveBytes);
    return socket;
}

SocketHandle Open(const ServerRoute& route, common::HttpInit httpInit) {
    if (route.proxy.kind == ProxyKind::kHttp) return ConnectByHttp(route, httpInit);
    const platform::Result socket = platform::CreateSocket(platform::SocketKind::kStream);
    if (platform::Failed(socket)) {
        Tell("创建SOCK失败!");
        return platform::kNoSocket;
    }
    // The window that the server sees is settled with the connection.
    platform::SetReceiveBuffer(socket, route.receiveBytes);
    if (Connect(socket, route)) return socket;
    platform::CloseSocket(socket);
    return platform::kNoSocket;
}

}  // namespace

SocketHandle ConnectToServer(const ServerRoute& route, common::HttpInit httpInit) {
    const SocketHandle socket = Open(route, httpInit);
    if (socket == platform::kNoSocket) return socket;
    platform::SetBlocking(socket, false);
    platform::SetNoDelay(socket);
    return socket;
}

}  // namespace transcoder
