#include "platform/ipx.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <netpacket/packet.h>

#include <algorithm>
#include <map>

#include "platform/files.h"

namespace platform {

SocketAddress CarrierAddress(const IpxAddress& address) {
    const uint32_t here = htonl(address.node == kIpxBroadcastNode ? INADDR_BROADCAST : INADDR_LOOPBACK);
    return {address.network != 0 ? address.network : here, ntohs(address.socket)};
}

std::optional<std::array<uint8_t, 6>> GetStationAddress() {
    using Node = std::array<uint8_t, 6>;
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return std::nullopt;
    // Bridges and tunnels come and go with other programs: they count only where there is no real card.
    std::map<std::pair<bool, std::string>, Node> cards;
    for (const ifaddrs* card = first; card; card = card->ifa_next) {
        if (!card->ifa_addr || card->ifa_addr->sa_family != AF_PACKET) continue;
        if (!(card->ifa_flags & IFF_UP) || (card->ifa_flags & IFF_LOOPBACK)) continue;
        const auto* link = reinterpret_cast<const sockaddr_ll*>(card->ifa_addr);
        Node node{};
        if (link->sll_halen == node.size()) std::copy_n(link->sll_addr, node.size(), node.begin());
        const std::string name = card->ifa_name;
        if (node != Node{}) cards[{!Exists("/sys/class/net/" + name + "/device"), name}] = node;
    }
    freeifaddrs(first);
    if (cards.empty()) return std::nullopt;
    return cards.begin()->second;
}

}  // namespace platform
