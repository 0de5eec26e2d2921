/*
 * Draws on a new picture and compares small areas, spelled out by Pixels, with the expected
 * pixels; CountPainted then shows whether paint also landed elsewhere. Many positions lie beyond
 * the edges, some at the limits of int, where careless arithmetic would overflow. The last test
 * saves a picture as PNG and unpacks its rows with zlib.
 */
#include "platform/screen/picture.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include <algorithm>
#include <climits>

#include "platform/files.h"
#include "platform/screen/png.h"
#include "platform/test_folder.h"

namespace platform {
namespace {

// A digit for each pixel, a point for black, a blank between the rows.
std::string Pixels(const Picture& picture, Rect area) {
    std::string text;
    for (int y = area.top; y <= area.bottom; ++y) {
        if (y > area.top) text += ' ';
        for (int x = area.left; x <= area.right; ++x) text += ".123456789ABCDEF"[picture.GetPixel({x, y})];
    }
    return text;
}

int CountPainted(const Picture& picture) {
    int count = 0;
    for (int y = 0; y < kPictureHeight; ++y) count += kPictureWidth - std::ranges::count(picture.Row(y), 0);
    return count;
}

TEST(Picture, FillsAndOutlinesWithCornersInAnyOrderAndClips) {
    Picture picture;
    picture.Fill({1, 1, INT_MIN, INT_MIN}, 0x12);
    picture.Outline({5, 2, 3, 0}, 3);
    picture.Outline({638, 478, INT_MAX, INT_MAX}, 4);
    picture.Fill({640, 0, 700, 9}, 5);
    // Without clipping, x -1 in row 3 would be the last pixel of row 2, which the count below
    // would show.
    picture.PutPixel({-1, 3}, 5);
    EXPECT_EQ(Pixels(picture, {0, 0, 6, 2}), "22.333. 22.3.3. ...333.");
    EXPECT_EQ(Pixels(picture, {638, 478, 640, 480}), "44. 4.. ...");
    EXPECT_EQ(CountPainted(picture), 4 + 8 + 3);
}

TEST(Picture, DrawsLinesThatXorInTheOtherDirectionTakesAway) {
    const struct {
        Point from, to;
        LineStyle style;
        Rect area;
        const char* pixels;
        int count;
    } cases[] = {
        {{1, 0}, {1, 0}, LineStyle::kSolid, {0, 0, 2, 0}, ".1.", 1},
        {{0, 0}, {4, 1}, LineStyle::kSolid, {0, 0, 4, 1}, "11... ..111", 5},
        {{1, 0}, {0, 3}, LineStyle::kSolid, {0, 0, 1, 3}, ".1 .1 1. 1.", 4},
        {{0, 0}, {17, 0}, LineStyle::kDotted, {0, 0, 18, 0}, "11..11..11..11..11.", 10},
        {{-1, 0}, {16, 0}, LineStyle::kDashed, {0, 0, 17, 0}, "1111...11111...11.", 11},
        {{INT_MIN, INT_MIN}, {INT_MAX, INT_MAX}, LineStyle::kSolid, {0, 0, 1, 1}, "1. .1", 480},
        {{1, 0}, {2, INT_MAX}, LineStyle::kSolid, {0, 478, 2, 479}, ".1. .1.", 480},
        {{INT_MIN, -1}, {INT_MAX, INT_MIN}, LineStyle::kSolid, {0, 0, 0, 0}, ".", 0},
    };
    for (const auto& each : cases) {
        Picture picture;
        picture.Line(each.from, each.to, 1, each.style);
        EXPECT_EQ(Pixels(picture, each.area), each.pixels);
        EXPECT_EQ(CountPainted(picture), each.count) << each.pixels;
        // Xor leaves black only if the way back meets exactly the same pixels. That covers
        // rounding, as at x 2 of the line to {4, 1}, which lies halfway between two rows, and the
        // dashes, which must not start from the other end.
        picture.Line(each.to, each.from, 1, each.style, WriteMode::kXor);
        EXPECT_EQ(CountPainted(picture), 0) << each.pixels;
    }
}

TEST(Picture, DrawsCirclesWithEachPixelOnce) {
    Picture picture;
    picture.Circle({3, 3}, 3, 1, WriteMode::kXor);
    EXPECT_EQ(Pixels(picture, {0, 0, 6, 6}), "..111.. .1...1. 1.....1 1.....1 1.....1 .1...1. ..111..");
    // The top of this circle is at y 100, and it is so large that it stays in that row across the
    // whole width.
    picture.Circle({320, INT_MAX}, INT_MAX - 100, 2, WriteMode::kXor);
    EXPECT_EQ(CountPainted(picture), 16 + kPictureWidth);
}

TEST(Picture, StampsOnlySetBitsAndClips) {
    // Ten columns take two bytes a row, and the last six bits of the second are no pixels: 0xFF
    // there paints only columns 8 and 9.
    const uint8_t rows[] = {0xF0, 0xFF, 0xE1, 0x80};
    const Glyph glyph{rows, 10, 2, {}};
    Picture picture;
    picture.Fill({0, 0, 11, 1}, 1);
    picture.Stamp({1, 0}, glyph, 2);
    // Paints where column and row within the glyph add up to an even number: columns 0, 2 and 8 of
    // its first row, 1 and 7 of its second.
    picture.Stamp({1, 2}, glyph, 3, true);
    picture.Stamp({-2, 4}, glyph, 4);
    picture.Stamp({638, 479}, glyph, 5);
    picture.Stamp({INT_MAX, INT_MAX}, glyph, 5);
    EXPECT_EQ(Pixels(picture, {0, 0, 11, 5}),
              "122221111221 122211112211 .3.3.....3.. ..3.....3... 44....44.... 4....44.....");
    EXPECT_EQ(Pixels(picture, {637, 479, 639, 479}), ".55");
}

TEST(Picture, RestoresBlocksThatReachOverItsEdges) {
    Picture picture;
    picture.Outline({0, 0, 1, 0}, 1);
    picture.PutPixel({1, 1}, 2);
    // In order, the corners are {-1, -2} and {1, 1}, so one column and two rows are cut off. Put
    // at {2, 0} below, the saved pixels therefore begin at {3, 2}.
    const SavedBlock block = picture.Save({1, 1, -1, -2});
    picture.Fill({0, 0, 4, 4}, 3);
    picture.Restore(block);
    picture.Restore(block, {2, 0});
    picture.Restore(block, {638, 477});
    picture.Restore(picture.Save({700, 0, 800, 9}));
    EXPECT_EQ(Pixels(picture, {0, 0, 4, 3}), "11333 .2333 33311 333.2");
    EXPECT_EQ(Pixels(picture, {638, 479, 639, 479}), ".1");
}

TEST(Picture, TellsWhatChanged) {
    Picture picture;
    EXPECT_EQ(picture.TakeChanged(), kWholePicture);
    picture.Fill({-9, -9, -1, -1}, 1);
    picture.SetPalette(picture.GetPalette());
    EXPECT_EQ(picture.TakeChanged(), std::nullopt);

    const uint8_t rows[] = {0x80, 0x80};
    picture.Line({20, 5}, {30, 6}, 1);
    picture.Stamp({40, 8}, {rows, 8, 2, {}}, 1);
    // Puts back the same pixels, and still counts as a change: it gives the left edge of 10
    // expected below.
    picture.Restore(picture.Save({10, 6, 11, 7}));
    picture.Fill({20, 20, 21, 999}, 1);
    // The right edge is 47 because the whole cell of the glyph counts, although only its first
    // column is painted.
    EXPECT_EQ(picture.TakeChanged(), (Rect{10, 5, 47, 479}));
    picture.SetPalette({});
    EXPECT_EQ(picture.TakeChanged(), kWholePicture);
}

TEST(Png, HoldsThePaletteAndEveryRow) {
    const TestFolder folder;
    Picture picture;
    picture.PutPixel({639, 479}, kBrown);
    EXPECT_EQ(SavePng(picture, "missing/a.png"), kNotFound);
    ASSERT_EQ(SavePng(picture, "a.png"), kSuccess);
    std::string file;
    ReadFile("a.png", file);

    using namespace std::string_literals;
    // The suffix keeps the zero bytes, at which a plain literal would end. The size is 0x280 by
    // 0x1E0, with 8 bits a pixel and colour type 3, a palette.
    EXPECT_TRUE(file.starts_with("\x89PNG\r\n\x1A\n\0\0\0\x0DIHDR\0\0\x02\x80\0\0\x01\xE0\x08\x03"s));
    EXPECT_TRUE(file.ends_with("\0\0\0\0IEND\xAE\x42\x60\x82"s));
    EXPECT_EQ(file.substr(file.find("PLTE") + 4 + 3 * kBrown, 3), "\xAA\x55\0"s);
    // Runs on to the end of the file; uncompress stops where the packed data ends and ignores the
    // rest.
    const common::Bytes packed = common::BytesOf(file).subspan(file.find("IDAT") + 4);
    // Each row of a PNG begins with a byte for its filter, here 0, so 640 pixels take 641 bytes.
    std::vector<uint8_t> rows(641 * 480), expected(641 * 480);
    expected.back() = kBrown;
    uLongf size = rows.size();
    EXPECT_EQ(uncompress(rows.data(), &size, packed.data(), packed.size()), Z_OK);
    EXPECT_TRUE(rows == expected);
}

}  // namespace
}  // namespace platform
