#include "platform/ipx.h"

#include <gtest/gtest.h>

#include <set>

#include "common/text.h"
#include "platform/files.h"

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

TEST(Ipx, TheStationIsACardThatTheSystemListsAsUp) {
    std::vector<FolderEntry> cards;
    if (Failed(ListFolder("/sys/class/net/*", cards))) GTEST_SKIP() << "the system lists no cards";
    std::set<std::string> addresses;
    for (const FolderEntry& card : cards) {
        std::string flags, address;
        ReadFile("/sys/class/net/" + card.name + "/flags", flags);
        ReadFile("/sys/class/net/" + card.name + "/address", address);
        std::erase_if(address, [](char c) { return c == ':' || c == '\n'; });
        const bool isUp = std::strtoul(flags.c_str(), nullptr, 16) & 1;
        if (isUp && address.size() == 12 && address != "000000000000")
            addresses.insert(common::ToUpper(address));
    }
    const auto station = GetStationAddress();
    ASSERT_EQ(station.has_value(), !addresses.empty());
    EXPECT_TRUE(!station || addresses.contains(common::ToHex(*station)));
}

}  // namespace
}  // namespace platform
