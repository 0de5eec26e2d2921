#include "platform/ipx.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(Ipx, CarrierAddresses) {
    const uint32_t subnet = ParseAddress("10.1.2.255");
    const uint16_t socket = 0x3412;
    struct Case {
        IpxAddress address;
        const char* carrier;
    };
    const Case cases[] = {
        {{subnet, kIpxBroadcastNode, socket}, "10.1.2.255"},
        {{subnet, {1, 2, 3}, socket}, "10.1.2.255"},
        {{0, kIpxBroadcastNode, socket}, "255.255.255.255"},
        {{0, {}, socket}, "127.0.0.1"},
    };
    for (const Case& it : cases) {
        const SocketAddress carrier = CarrierAddress(it.address);
        EXPECT_EQ(AddressText(carrier.address), it.carrier);
        EXPECT_EQ(carrier.port, 0x1234);
    }
}

}  // namespace
}  // namespace platform
