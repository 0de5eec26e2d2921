// "sysdata\realtime\mdxinfo.dat": what a terminal must know of the transcoder before it starts. The file is
// missing while the markets are initialised.
#pragma once

#include <cstddef>
#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct MdxInfo {
    char mark[8] = {'Z', 'E', 'L', 'V', 'O', 'R', 'I', 'N'};
    uint8_t version[2] = {4, 101};
    uint8_t reserved1[2]{};
    // The trading date, YYYYMMDD.
    int32_t date = 0;
    uint16_t broadcastPort = 0;
    uint8_t reserved2[14]{};
};
#pragma pack(pop)
static_assert(sizeof(MdxInfo) == 32);
static_assert(offsetof(MdxInfo, date) == 12);
static_assert(offsetof(MdxInfo, broadcastPort) == 16);

}  // namespace common
