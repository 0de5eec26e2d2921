// How a feed driver asks a relay server for its market, in packed frames (frames.h) with main request 2. The
// sub-request of a table is its DriverDataKind. An answer repeats the sub-request and the sequence number of
// its request; a push has a sequence number of its own, from kFirstPushSequence on.
//
// A frame of main and sub-request 0 without a body keeps a link alive; the server returns it.
#pragma once

#include <cstdint>

#include "common/wire/driver_interface.h"

namespace common {

enum RelayRequest : uint8_t {
    // The body is a RelayLogin in the cipher of both ends' key.
    kRelayLogin = 0,
    // The rest of the requests have a body that begins with the market's number. The answer is the start of a
    // DriverMarketInfo, then the categories.
    kRelayMarketInfo = 1,
    // Pushes follow the answer, which is empty.
    kRelayRegisterPushes = 17,
};

constexpr uint16_t kFirstPushSequence = 40000;
constexpr size_t kRelayMarketInfoSize = offsetof(DriverMarketInfo, reserved);

// Shenzhen's drivers, as their logins name them.
constexpr uint16_t kLevel1RelayDriver = 0x2012;
constexpr uint16_t kLevel2RelayDriver = 0x203B;

#pragma pack(push, 1)
struct RelayLogin {
    // Not terminated when they fill their fields.
    char user[32];
    char password[28];
    uint16_t driverKind;
    uint8_t market;
    uint32_t version;
    uint32_t subBuild;
    uint8_t reserved[29];
};
#pragma pack(pop)
static_assert(sizeof(RelayLogin) == 100 && kRelayMarketInfoSize == 49);

// Names the records wanted of a table. The answer's blocks each begin with a DriverFrame, and their frames'
// result is the tag of the block.
using RelayTableRequest = DriverFrameStart;

constexpr int kMostRelayBlocks = 100;

// The tag of a block, counted from 0, in an answer with so many. The last one has the block's number when the
// table ends with it, and the next one's when the driver is to ask on.
constexpr uint16_t RelayBlockTag(int blocks, int block) {
    return static_cast<uint16_t>(blocks * kMostRelayBlocks + block);
}
constexpr bool EndsRelayTable(uint16_t tag) { return (tag + 1) % (kMostRelayBlocks + 1) == 0; }
constexpr bool AsksRelayDriverOn(uint16_t tag) { return tag % (kMostRelayBlocks + 1) == 0; }
// The body is a text that tells why.
constexpr bool IsRelayRefusal(uint16_t tag) { return tag > INT16_MAX; }
static_assert(EndsRelayTable(RelayBlockTag(3, 2)) && AsksRelayDriverOn(RelayBlockTag(3, 3)));

}  // namespace common
