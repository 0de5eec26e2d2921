#include "common/block_compress.h"

#include <algorithm>

namespace common {
namespace {

// A difference to the previous value is one byte, never 0. This one and a count c stand for c + 1 more
// copies.
constexpr uint8_t kRunToken = 0;
constexpr size_t kLongestRun = 256;

}  // namespace

Result CompressBlock(Bytes data, BlockLayout layout, MutableBytes out) {
    const size_t size = layout.Size();
    if (data.size() != size || out.size() < size || out.size() <= sizeof(layout)) return kBlockBadArgument;
    size_t written = sizeof(layout) + layout.headerSize;
    if (written > out.size()) return kBlockNotSmaller;
    std::memcpy(out.data(), &layout, sizeof(layout));
    std::ranges::copy(data.first(layout.headerSize), out.begin() + sizeof(layout));

    size_t run = 0;
    const auto put = [&](std::initializer_list<uint8_t> token) {
        if (written + token.size() >= size) return false;
        std::ranges::copy(token, out.begin() + written);
        written += token.size();
        return true;
    };
    const auto putRun = [&] {
        if (run == 0) return true;
        const uint8_t count = static_cast<uint8_t>(run - 1);
        run = 0;
        return put({kRunToken, count});
    };

    const Bytes records = data.subspan(layout.headerSize);
    uint8_t previous = 0;
    for (size_t column = 0; column < layout.recordSize; ++column) {
        for (size_t at = column; at < records.size(); at += layout.recordSize) {
            const uint8_t difference = records[at] - previous;
            previous = records[at];
            if (difference == 0) {
                if (++run == kLongestRun && !putRun()) return kBlockNotSmaller;
            } else if (!putRun() || !put({difference})) {
                return kBlockNotSmaller;
            }
        }
    }
    return putRun() ? static_cast<Result>(written) : kBlockNotSmaller;
}

Result ExpandBlock(Bytes stream, MutableBytes out) {
    ByteReader reader(stream);
    const BlockLayout layout = reader.Read<BlockLayout>();
    const Bytes header = reader.Take(layout.headerSize);
    if (!reader.Ok() || out.size() < layout.Size()) return kBlockBadArgument;
    std::ranges::copy(header, out.begin());

    const MutableBytes records = out.subspan(layout.headerSize, layout.Size() - layout.headerSize);
    uint8_t previous = 0;
    size_t run = 0;
    for (size_t column = 0; column < layout.recordSize; ++column) {
        for (size_t at = column; at < records.size(); at += layout.recordSize) {
            if (run == 0) {
                const uint8_t token = reader.Read<uint8_t>();
                previous += token;
                run = token == kRunToken ? reader.Read<uint8_t>() + 1 : 1;
                if (!reader.Ok()) return kBlockBadArgument;
            }
            records[at] = previous;
            --run;
        }
    }
    return run == 0 && reader.Left() == 0 ? static_cast<Result>(layout.Size()) : kBlockBadArgument;
}

}  // namespace common
