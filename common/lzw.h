// LZW codecs for frames and blocks. A stream is a row of codes of 9 bits and more, most significant bit
// first, that ends with a code of its own. An object works in tables of its own, without allocating, for any
// number of calls, and serves one thread at a time. After a failure the output holds no data to be used.
#pragma once

#include <array>

#include "common/bits.h"
#include "common/bytes.h"
#include "common/result.h"

namespace common {

// The input is larger than the codec takes, or a checked stream has no room for its checksum.
constexpr Result kLzwBadArgument = kBitsBadArgument;
// The expanded data has no room in the output.
constexpr Result kLzwNoRoom = Failure(0xA000000E);
constexpr Result kLzwBadChecksum = Failure(0xA0000010);
constexpr Result kLzwBadCode = Failure(0xA0000011);

struct LzwForm {
    size_t maxInput;
    // A prime: both the size of the compressor's hash table and the end of the codes.
    uint32_t codeEnd;
    uint32_t firstCode;
    // Starts an empty dictionary.
    uint32_t restartCode;
    int hashShift;
};
// No code: the dictionary holds all strings of the largest input.
constexpr uint32_t kLzwNoRestart = UINT32_MAX;
constexpr LzwForm kLzw4K{4096, 5021, 258, kLzwNoRestart, 4};
constexpr LzwForm kLzw8K{8192, 9973, 258, kLzwNoRestart, 5};
constexpr LzwForm kLzw32K{0x20000000, 35023, 259, 258, 7};

class MLZWBase {
public:
    virtual ~MLZWBase() = default;
};

template <LzwForm kForm>
class LzwCodec : public MLZWBase {
public:
    // The stream's length. It is always below the data's: what doesn't get smaller gives kBitsFull.
    Result Compress(Bytes data, MutableBytes out);
    // The length of the expanded data. A stream that ends without its end code gives kBitsEnd.
    Result Decompress(Bytes stream, MutableBytes out);

private:
    // A string of the compressor's dictionary: that of the prefix code with one more byte.
    struct Entry {
        uint16_t code;  // 0: free
        uint16_t prefix;
        uint8_t byte;
    };
    // Every string of the expander's dictionary stands somewhere in its output.
    struct Place {
        uint32_t start;
        uint32_t length;
    };

    Entry& FindEntry(uint32_t prefix, uint8_t byte);

    std::array<Entry, kForm.codeEnd> entries_;
    std::array<Place, kForm.codeEnd> places_;
};

using MLZW = LzwCodec<kLzw4K>;
using MLZW8K = LzwCodec<kLzw8K>;
using MLZW32K = LzwCodec<kLzw32K>;

// A stream with the CRC-16 of the plain data in front, which covers as many bytes as a Length can count.
template <class Codec, class Length = uint32_t>
class LzwCrcCodec : public Codec {
public:
    Result Compress(Bytes data, MutableBytes out);
    Result Decompress(Bytes stream, MutableBytes out);
};

using MLZWCrc = LzwCrcCodec<MLZW>;
using MLZW8KCrc = LzwCrcCodec<MLZW8K>;
using MLZW32KCrc = LzwCrcCodec<MLZW32K>;

}  // namespace common
