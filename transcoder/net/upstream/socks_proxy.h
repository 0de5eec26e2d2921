// The way to a server through a SOCKS proxy, of version 4 or 5.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/sockets.h"

namespace transcoder {

enum class SocksResult {
    kConnected = 0,
    kNoProxy = 1,
    kNotAsked = 2,
    kNoAnswer = 3,
    // By version 4; version 5: the answer is of another one.
    kBadAnswer = 4,
    kLoginRefused = 5,
    // Without a login where the proxy wants one, or the other way round.
    kNoMethod = 6,
    kOtherMethod = 7,
    kUnknownServer = 8,
    kServerNotAsked = 9,
    kNoServerAnswer = 10,
    kServerRefused = 12,
};

// Both connect a new stream socket in blocking mode, which stays the caller's whatever comes of it. The proxy
// has 10 s for all that it answers, and no byte behind that is taken. It gets the server's address: a name is
// looked up here. The socket keeps a time-out for its receives.
SocksResult ConnectSocks4(platform::SocketHandle socket, const platform::SocketAddress& proxy,
                          std::string_view host, uint16_t port);

// Without a user there is no login. Both texts have 255 characters at most.
struct SocksLogin {
    std::string_view user;
    std::string_view password;
};
SocksResult ConnectSocks5(platform::SocketHandle socket, const platform::SocketAddress& proxy,
                          std::string_view host, uint16_t port, const SocksLogin& login);

}  // namespace transcoder
