// The way to a server through a serial-port proxy.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/sockets.h"

namespace transcoder {

enum class SerialProxyResult {
    kConnected = 0,
    // The proxy can't be reached, or the connection to it broke.
    kNoProxy = -1,
    // The proxy refused the greeting or answered it with half a reply.
    kNotGreeted = -2,
    // Half a reply to the request for the server.
    kNoAnswer = -3,
    kServerRefused = -4,
};

// Connects a new stream socket in blocking mode, which stays the caller's whatever comes of it. A server that
// is given by name is looked up by the proxy, which takes 63 characters. The socket keeps a time-out of 10 s
// for each receive.
SerialProxyResult ConnectViaSerialProxy(platform::SocketHandle socket, const platform::SocketAddress& proxy,
                                        std::string_view host, uint16_t port);

}  // namespace transcoder
