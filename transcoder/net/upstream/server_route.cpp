#include "transcoder/net/upstream/server_route.h"

#include "transcoder/base/error_code.h"
#include "transcoder/base/log.h"
#include "transcoder/net/upstream/serial_proxy.h"
#include "transcoder/net/upstream/socks_proxy.h"

namespace transcoder {
namespace {

using platform::Failed;
using platform::Result;
using platform::SocketHandle;

constexpr int kConnectMillis = 5000;
constexpr int kHttpVersion = 1;

Result Tell(const char* text, Result failure = kNotByProxy) {
    WriteLog(kLogError, text);
    return failure;
}

Result ConnectStraight(SocketHandle socket, const ServerRoute& route) {
    const uint32_t address = platform::ResolveHost(route.host);
    if (address == platform::kNoAddress) return Tell("解析IP失败!", kNoServerAddress);
    return platform::Connect(socket, {address, route.port}, kConnectMillis);
}

Result ConnectBySerialPort(SocketHandle socket, const platform::SocketAddress& proxy,
                           const ServerRoute& route) {
    const SerialProxyResult result = ConnectViaSerialProxy(socket, proxy, route.host, route.port);
    if (result == SerialProxyResult::kConnected) return common::kSuccess;
    return Tell(result == SerialProxyResult::kServerRefused ? "连接到服务器失败(通过Zelvorin串口代理)"
                                                            : "连接到代理服务器失败(通过Zelvorin串口代理)");
}

Result Connect(SocketHandle socket, const ServerRoute& route) {
    const auto proxyAddress = [&] {
        return platform::SocketAddress{platform::ResolveHost(route.proxy.host), route.proxy.port};
    };
    const auto check = [](SocksResult result, const char* failure) {
        return result == SocksResult::kConnected ? common::kSuccess : Tell(failure);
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

Result ConnectByHttp(const ServerRoute& route, common::HttpInit httpInit) {
    const std::string proxy = platform::ResolveHostAddress(route.proxy.host);
    const SocketHandle socket =
        httpInit ? httpInit(route.host.c_str(), route.port, proxy.c_str(), route.proxy.port, kHttpVersion)
                 : platform::kNoSocket;
    if (socket < 0) return Tell("通过HTTP代理服务器连接失败");
    platform::SetReceiveBuffer(socket, route.receiveBytes);
    return socket;
}

Result Open(const ServerRoute& route, common::HttpInit httpInit) {
    if (route.proxy.kind == ProxyKind::kHttp) return ConnectByHttp(route, httpInit);
    const Result socket = platform::CreateSocket(platform::SocketKind::kStream);
    if (Failed(socket)) return Tell("创建SOCK失败!", socket);
    // The window that the server sees is settled with the connection.
    platform::SetReceiveBuffer(socket, route.receiveBytes);
    const Result connected = Connect(socket, route);
    if (!Failed(connected)) return socket;
    platform::CloseSocket(socket);
    return connected;
}

}  // namespace

Result ConnectToServer(const ServerRoute& route, common::HttpInit httpInit) {
    const Result socket = Open(route, httpInit);
    if (Failed(socket)) return socket;
    platform::SetBlocking(socket, false);
    platform::SetNoDelay(socket);
    return socket;
}

}  // namespace transcoder
