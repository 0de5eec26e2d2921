// What Hong Kong's source brings beside its quotes: three queues, and data that it keeps for each security.
// All operations are for any thread. Of what a feed doesn't have, a queue is empty and a record all zero.
#pragma once

#include <cstdint>
#include <string_view>

#include "common/wire/hong_kong_records.h"

namespace transcoder {

#pragma pack(push, 1)
struct HkStaticData {
    char code[6];
    uint8_t data[128];
};
struct HkQuoteData {
    char code[6];
    uint8_t data[64];
};
#pragma pack(pop)

class HongKongSource {
public:
    virtual ~HongKongSource() = default;

    // False when the queue is empty.
    virtual bool PopHkQuoteAddition(common::HkBrokerQueue& /*item*/) { return false; }
    virtual bool PopHkStaticAddition(common::HkStaticAddition& /*item*/) { return false; }
    virtual bool PopHkTick(common::HkTickPacket& /*item*/) { return false; }
    // All zero, and false, for a code without them.
    virtual bool GetHkStaticAdditionByCode(std::string_view /*code*/, HkStaticData& item) const {
        item = {};
        return false;
    }
    virtual bool GetHkQuoteAdditionByCode(std::string_view /*code*/, HkQuoteData& item) const {
        item = {};
        return false;
    }
};

}  // namespace transcoder
