// Addresses of three parts, as settings name them. The network number is an IPv4 address, a host's or a
// subnet's broadcast address; the node is everybody there or one machine; the socket is a port. Datagrams are
// carried by UDP and connections by TCP, with nothing added.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "platform/sockets.h"

namespace platform {

struct IpxAddress {
    // Both numbers in network byte order.
    uint32_t network = 0;
    std::array<uint8_t, 6> node{};
    uint16_t socket = 0;
};

constexpr std::array<uint8_t, 6> kIpxBroadcastNode = {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF};

// Where datagrams and connections to the address go. Network 0 is this network: everybody on it for the
// broadcast node, else this machine.
SocketAddress CarrierAddress(const IpxAddress& address);

// The hardware address of the first network card that is up, the loopback apart: real cards before virtual
// ones, then by name.
std::optional<std::array<uint8_t, 6>> GetStationAddress();

}  // namespace platform
