#include "platform/ipx.h"

#include <netinet/in.h>

namespace platform {

SocketAddress CarrierAddress(const IpxAddress& address) {
    const uint32_t here = htonl(address.node == kIpxBroadcastNode ? INADDR_BROADCAST : INADDR_LOOPBACK);
    return {address.network != 0 ? address.network : here, ntohs(address.socket)};
}

}  // namespace platform
