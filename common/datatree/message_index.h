// An index of announcements ("shmsg1.idx" and its like): a header, then items of equal size, the newest last.
// Each item names a stretch of a text file. The transcoder writes such files for the terminal, and outside
// services write them for the transcoder.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "common/bytes.h"

namespace common {

constexpr std::string_view kMessageIndexMagic = "ZELVORIN";
constexpr uint8_t kMessageIndexVersion = 1;
// What a writer puts into one file.
constexpr int kMaximumMessages = 2048;

// The stocks that an announcement concerns, by their stock positions.
constexpr size_t kRelatedStockCount = 46;
constexpr uint16_t kNoRelatedStock = 0xFFFF;
using RelatedStocks = std::array<uint16_t, kRelatedStockCount>;

#pragma pack(push, 1)
struct MessageIndexHeader {
    char magic[8];
    uint8_t version;
    // 1: the count is valid. Else only the file's length tells it.
    uint8_t hasCount;
    uint16_t count;
    uint8_t reserved[4];

    static MessageIndexHeader Of(int count) {
        MessageIndexHeader header{{}, kMessageIndexVersion, 1, static_cast<uint16_t>(count), {}};
        kMessageIndexMagic.copy(header.magic, sizeof(header.magic));
        return header;
    }
    bool HasMagic() const { return std::string_view(magic, sizeof(magic)) == kMessageIndexMagic; }
};

// What an information service keeps in place of the related stocks.
struct ServiceItemExtra {
    // In the index of a day: the security, with its market counted from 1.
    uint8_t marketFromOne;
    char code[8];
    uint8_t unused[80];
    // In the marks of a security: who brought it, 0 for the service itself.
    uint8_t provider;
    uint8_t reserved[2];
};

struct MessageIndexItem {
    static constexpr uint8_t kRestricted = 0x02;
    static constexpr uint8_t kWithdrawn = 0x80;

    uint8_t flags;
    uint8_t source;
    uint8_t market;
    // When it was added: YYYYMMDD and HHMMSS.
    uint32_t date;
    uint32_t time;
    char title[64];
    char fileName[80];
    uint32_t textOffset;
    uint32_t textLength;
    // In the indexes of a market its RelatedStocks, else a ServiceItemExtra.
    uint8_t extra[92];
    uint8_t reserved;

    // Whole also when another writer left the field without its zero.
    std::string_view Title() const { return FieldText({title, sizeof(title)}); }
    std::string_view FileName() const { return FieldText({fileName, sizeof(fileName)}); }

    RelatedStocks Related() const { return std::bit_cast<RelatedStocks>(extra); }
    ServiceItemExtra ServiceExtra() const { return std::bit_cast<ServiceItemExtra>(extra); }
};
#pragma pack(pop)
static_assert(sizeof(MessageIndexHeader) == 16 && offsetof(MessageIndexHeader, count) == 10);
static_assert(sizeof(MessageIndexItem) == 256 && offsetof(MessageIndexItem, title) == 11);
static_assert(offsetof(MessageIndexItem, textOffset) == 155 && offsetof(MessageIndexItem, extra) == 163);
static_assert(sizeof(RelatedStocks) == sizeof(MessageIndexItem::extra));
static_assert(offsetof(MessageIndexItem, extra) + offsetof(ServiceItemExtra, provider) == 252);

constexpr int64_t MessageItemOffset(int64_t item) {
    return int64_t{sizeof(MessageIndexHeader)} + item * int64_t{sizeof(MessageIndexItem)};
}
// The whole items in a file of this length.
constexpr int64_t MessageItemCount(int64_t fileLength) {
    return std::max<int64_t>(fileLength - MessageItemOffset(0), 0) / int64_t{sizeof(MessageIndexItem)};
}

}  // namespace common
