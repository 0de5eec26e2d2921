// A TCP connection through an HTTP proxy, by its CONNECT request and without a login.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/sockets.h"

namespace dornavel {

// A blocking socket without time-outs, whose next byte is the target's first; the caller closes it. kNoSocket
// when the proxy has not agreed in so much time, all in all. The host is a name or a dotted address, which
// the proxy resolves.
platform::SocketHandle OpenTunnel(const platform::SocketAddress& proxy, std::string_view host, uint16_t port,
                                  int millis);

}  // namespace dornavel
