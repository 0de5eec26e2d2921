// The compressor of a header with records of one size behind it. It walks the records column by column, so
// that a field that changes little from record to record becomes runs and small differences. Only a class
// that the transcoder's base library has for callers outside uses it.
#pragma once

#include "common/bytes.h"
#include "common/result.h"

namespace common {

// Sizes that do not fit together, or a damaged stream.
constexpr Result kBlockBadArgument = Failure(0xA0000064);
constexpr Result kBlockNotSmaller = Failure(0xA0000065);

struct BlockLayout {
    uint16_t headerSize;
    uint16_t recordSize;
    uint16_t recordCount;

    size_t Size() const { return headerSize + size_t{recordSize} * recordCount; }
};

// The stream's length. The data is as long as its layout says, and the output at least as long.
Result CompressBlock(Bytes data, BlockLayout layout, MutableBytes out);
// The length of header and records.
Result ExpandBlock(Bytes stream, MutableBytes out);

}  // namespace common
