// The heads of the picture files that the terminal shows (PCX) and writes (BMP).
#pragma once

#include <cstddef>
#include <cstdint>

namespace common {

#pragma pack(push, 1)

// Behind it the rows from the top, each as one run-length coded line for each plane, the lowest bit's first.
struct PcxHeader {
    static constexpr uint8_t kMark = 10;

    uint8_t mark;
    uint8_t unused1[3];
    int16_t left;
    int16_t top;
    int16_t right;
    int16_t bottom;
    uint8_t unused2[4];
    // Red, green and blue.
    uint8_t palette[16][3];
    uint8_t unused3;
    uint8_t planes;
    uint16_t bytesPerLine;
    uint8_t unused4[60];
};
static_assert(sizeof(PcxHeader) == 128 && offsetof(PcxHeader, planes) == 65);

// Of 16 colours. Behind it the rows from the bottom, filled up to four bytes, the left pixel in the high
// bits.
struct BmpHeader {
    char mark[2] = {'B', 'M'};
    uint32_t fileSize = 0;
    uint32_t reserved = 0;
    uint32_t pixelsOffset = 118;
    uint32_t infoSize = 40;
    int32_t width = 0;
    int32_t height = 0;
    uint16_t planes = 1;
    uint16_t bitsPerPixel = 4;
    uint32_t compression = 0;
    uint32_t imageSize = 0;
    uint8_t unused[16] = {};
    // Blue, green, red and 0.
    uint8_t palette[16][4] = {};
};
static_assert(sizeof(BmpHeader) == 118 && offsetof(BmpHeader, palette) == 54);

#pragma pack(pop)

}  // namespace common
