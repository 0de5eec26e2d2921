// The transcoder's operation settings, as far as it reads them.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/datatree/kind_file.h"

namespace common {

constexpr const char* kOperationFile = ".\\cfg\\RUKOPRA.CFG";

#pragma pack(push, 1)
struct OperationFile {
    // Codes that begin as a pattern does, up to its first "*", are left out of the market.
    using CodeRules = CodePattern[kCodePatternCount];

    uint8_t reserved1[11];
    uint16_t broadcastPort;
    uint8_t reserved2[139];
    CodeRules shanghaiRules;
    CodeRules shenzhenRules;
    uint8_t reserved3[120];
    CodeRules hongKongRules;
    uint8_t reserved4[60];

    const CodeRules& CodeRulesOf(int market) const {
        return market == kShanghai ? shanghaiRules : market == kShenzhen ? shenzhenRules : hongKongRules;
    }
};
#pragma pack(pop)
static_assert(sizeof(OperationFile) == 512);
static_assert(offsetof(OperationFile, broadcastPort) == 11);
static_assert(offsetof(OperationFile, shanghaiRules) == 152);
static_assert(offsetof(OperationFile, hongKongRules) == 392);

}  // namespace common
