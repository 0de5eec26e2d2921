#include "terminal/core/service/lzw.h"

#include <map>

#include "common/bits.h"

namespace terminal {
namespace {

constexpr uint16_t kCodeBits = 12;
constexpr uint32_t kFirstString = 256;
constexpr uint32_t kEndCode = 4095;

std::vector<uint8_t> Pack(const std::vector<uint32_t>& codes) {
    std::vector<uint8_t> stream(codes.size() * kCodeBits / 8 + 2 * sizeof(uint32_t));
    size_t position = 0;
    for (const uint32_t code : codes) {
        common::PutBits(stream.data(), stream.size(), position, code, kCodeBits);
        position += kCodeBits;
    }
    stream.resize(position / 8);
    return stream;
}

}  // namespace

std::vector<uint8_t> CLZW::Compress(common::Bytes data) {
    if (data.empty()) return {};
    // By the code of all but its last byte, and that byte.
    std::map<std::pair<uint32_t, uint8_t>, uint32_t> strings;
    std::vector<uint32_t> codes;
    uint32_t code = data[0];
    for (const uint8_t byte : data.subspan(1)) {
        if (const auto longer = strings.find({code, byte}); longer != strings.end()) {
            code = longer->second;
            continue;
        }
        const auto next = static_cast<uint32_t>(kFirstString + strings.size());
        if (next < kEndCode) strings[{code, byte}] = next;
        codes.push_back(code);
        code = byte;
    }
    codes.insert(codes.end(), {code, kEndCode, 0});
    return Pack(codes);
}

std::optional<std::vector<uint8_t>> CLZW::Expand(common::Bytes stream, size_t atMost) {
    // Each string stands somewhere in the data.
    struct Place {
        size_t start;
        size_t length;
    };
    std::vector<Place> strings;
    std::vector<uint8_t> data;
    Place last{};
    for (size_t position = 0; data.size() < atMost; position += kCodeBits) {
        uint32_t code = 0;
        if (common::Failed(common::GetBits(stream.data(), stream.size() * 8, position, &code, kCodeBits)))
            return {};
        if (code == kEndCode) return data;
        // The last string and the byte behind it, the first of the one that comes now.
        if (last.length > 0 && kFirstString + strings.size() < kEndCode)
            strings.push_back({last.start, last.length + 1});
        if (code >= kFirstString + strings.size()) return {};

        last = {data.size(), 1};
        if (code < kFirstString) {
            data.push_back(static_cast<uint8_t>(code));
            continue;
        }
        const Place string = strings[code - kFirstString];
        last.length = string.length;
        for (size_t i = 0; i < string.length; ++i) data.push_back(data[string.start + i]);
    }
    data.resize(atMost);
    return data;
}

}  // namespace terminal
