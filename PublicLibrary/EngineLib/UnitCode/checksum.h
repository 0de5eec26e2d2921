// The checks of frames, blocks and files under the names that callers outside know. The drivers themselves
// use common/checksum.h.
#pragma once

#include <algorithm>

#include "common/checksum.h"
#include "common/result.h"

namespace engine {

struct MCRC16 {
    static constexpr auto& Calc = common::Crc16;
};

struct MCRC32 {
    static constexpr auto& Calc = common::Crc32;
};

struct MConCheckCode {
    static constexpr auto& Calc = common::InternetChecksum;
};

struct MMD5 {
    static common::Result Calc(common::Bytes data, std::span<uint8_t, 16> digest) {
        std::ranges::copy(common::Md5(data), digest.begin());
        return common::kSuccess;
    }
};

}  // namespace engine
