#include "platform/screen/png.h"

#include <zlib.h>

#include "platform/files.h"

namespace platform {
namespace {

std::string BigEndian(uint32_t number) {
    std::string bytes;
    for (const int shift : {24, 16, 8, 0}) bytes += static_cast<char>(number >> shift);
    return bytes;
}

std::string Chunk(const std::string& kind, const std::string& data) {
    const std::string body = kind + data;
    return BigEndian(data.size()) + body + BigEndian(crc32(0, common::BytesOf(body).data(), body.size()));
}

std::string Header() {
    constexpr char kBitsPerPixel = 8;
    constexpr char kWithPalette = 3;
    return BigEndian(kPictureWidth) + BigEndian(kPictureHeight) +
           std::string{kBitsPerPixel, kWithPalette, 0, 0, 0};
}

std::string Colours(const Palette& palette) {
    std::string colours;
    for (const PaletteEntry& entry : palette)
        for (const uint8_t part : {entry.red, entry.green, entry.blue})
            colours += static_cast<char>(Brightness(part));
    return colours;
}

}  // namespace

Result SavePng(const Picture& picture, const Path& path) {
    constexpr char kNoFilter = 0;
    std::string rows;
    for (int y = 0; y < kPictureHeight; ++y) (rows += kNoFilter) += common::TextOf(picture.Row(y));

    uLongf size = compressBound(rows.size());
    std::string packed(size, '\0');
    if (compress(common::MutableArrayBytes(packed).data(), &size, common::BytesOf(rows).data(),
                 rows.size()) != Z_OK)
        return SystemError(ENOMEM);
    packed.resize(size);
    return ReplaceFile(path, "\x89PNG\r\n\x1A\n" + Chunk("IHDR", Header()) +
                                 Chunk("PLTE", Colours(picture.GetPalette())) + Chunk("IDAT", packed) +
                                 Chunk("IEND", {}));
}

}  // namespace platform
