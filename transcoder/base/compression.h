// Compression of blocks and frames, and fields of bits, under the names that callers outside know. The
// program itself uses common/lzw.h.
#pragma once

#include "common/bits.h"
#include "common/block_compress.h"
#include "common/lzw.h"
#include "transcoder/base/error_code.h"
#include "transcoder/base/object.h"

namespace transcoder {

using common::GetBits;
using common::GetBits64;
using common::GetBytes;
using common::PutBits;
using common::PutBits64;
using common::PutBytes;

using common::MLZW;
using common::MLZW32K;
using common::MLZW8K;
using common::MLZW8KCrc;
using common::MLZWBase;
using common::MLZWCrc;
// The checksum covers the data's length modulo 65536.
using MLZW32KCrc = common::LzwCrcCodec<MLZW32K, uint16_t>;

class MBlockDataCompress : public MObject {
public:
    static constexpr const char* kClassName = "MBlockDataCompress";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MBlockDataCompress>; }

    // A header and recordCount records. Gives the stream's length, kBlockBadArgument or kBlockNotSmaller.
    static Result Compress(const uint8_t* data, uint16_t headerSize, uint16_t recordSize,
                           uint16_t recordCount, uint8_t* out, uint16_t capacity) {
        const common::BlockLayout layout{headerSize, recordSize, recordCount};
        return common::CompressBlock({data, layout.Size()}, layout, {out, capacity});
    }
    // Gives the length of header and records, or kBlockBadArgument.
    static Result Decompress(const uint8_t* stream, uint16_t length, uint8_t* out, uint16_t capacity) {
        return common::ExpandBlock({stream, length}, {out, capacity});
    }
};

}  // namespace transcoder
