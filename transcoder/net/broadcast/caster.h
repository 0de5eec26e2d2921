// The socket of the LAN broadcast, which sends each datagram to every destination of a list. Its two kinds
// differ in where the list stands and how it names a destination. Used by one thread at a time.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "common/bytes.h"
#include "platform/sockets.h"

namespace transcoder {

class CCaster {
public:
    CCaster() = default;
    virtual ~CCaster() { DropDestinations(); }
    CCaster(const CCaster&) = delete;
    CCaster& operator=(const CCaster&) = delete;

    // Once, with the receivers' port in the machine's byte order; reads the kind's own list. A failure is
    // logged and leaves the socket closed.
    bool Open(uint16_t port);
    // From this file, or without a name from the kind's own. A missing or empty list changes nothing.
    virtual void LoadDestinations(std::string_view fileName = {}) = 0;
    // False when the socket is not open, or none of the destinations took it. One that fails is logged, once
    // for the same failure.
    bool Send(common::Bytes datagram);

    // The latest failure of the socket or a destination; 0 without one.
    common::Result GetLastError() const { return lastError_; }

protected:
    struct Destination {
        platform::SocketAddress address;
        // One for each: datagrams to a host that is switched off wait seconds for it in their socket's
        // buffer. Two such hosts would fill a shared one, and hold up all others and the markets.
        platform::SocketHandle socket;
        common::Result loggedError = 0;
    };
    using ParseLine = std::optional<platform::SocketAddress> (*)(std::string_view line, uint16_t port);

    void LoadSection(std::string_view fileName, std::string_view section, ParseLine parse);
    // One try.
    virtual common::Result SendTo(const Destination& destination, common::Bytes datagram);

private:
    bool AddDestination(const platform::SocketAddress& address);
    void DropDestinations();
    bool Serve(Destination& destination, common::Bytes datagram);

    bool isOpen_ = false;
    uint16_t port_ = 0;
    std::vector<Destination> destinations_;
    common::Result lastError_ = 0;
};

// ".\cfg\subnets.ini": a subnet's broadcast address or a host on each line. A line that is neither stands for
// everybody on this network.
class CUdpCaster : public CCaster {
public:
    void LoadDestinations(std::string_view fileName = {}) override;
};

// ".\cfg\network.ini": a network on each line, as 192.168.1.255 or C0A801FF, and behind a comma any
// remark.
class CIpxCaster : public CCaster {
public:
    void LoadDestinations(std::string_view fileName = {}) override;
};

}  // namespace transcoder
