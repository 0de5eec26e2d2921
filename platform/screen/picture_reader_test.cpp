/*
 * Stamps texts on a picture, then clears, damages or restores its pixels and checks what can still
 * be read. Only glyphs stamped after MakeReadable are noted, so the fixture calls it before a test
 * draws. Clear changes pixels and leaves the reader's notes, so what a test drew earlier stays a
 * candidate that the pixels must rule out.
 */
#include <gtest/gtest.h>

#include <functional>

#include "platform/screen/test_glyphs.h"

namespace platform {
namespace {

class Reading : public ::testing::Test {
protected:
    Reading() { picture.MakeReadable(); }

    void Draw(Point at, std::string_view text, int colour = kWhite, int spacing = 0) {
        DrawTestText(picture, at, text, colour, spacing);
    }
    void Clear() { picture.Fill(kWholePicture, kBlack); }

    Picture picture;
};

TEST_F(Reading, GivesTextsWithTheirPlacesAndColoursInOrder) {
    Draw({200, 40}, "  a  b ", kRed);
    Draw({10, 40}, "left", kGreen);
    Draw({300, 8}, "top");
    const std::vector<ShownText> texts = picture.ReadTexts();
    ASSERT_EQ(texts.size(), 3u);
    EXPECT_EQ(texts[0].text, "top");
    EXPECT_EQ(texts[1].text, "left");
    EXPECT_EQ(texts[2].text, "a  b");
    EXPECT_EQ(texts[2].at, (Point{216, 40}));
    EXPECT_EQ(texts[2].colour, kRed);
    EXPECT_EQ(texts[2].height, 16);
    // A character counts where its middle lies: e and f have theirs at x 21 and 29, l and t at 13
    // and 37.
    EXPECT_EQ(picture.ReadText({18, 40, 33, 55}), "ef");
}

TEST_F(Reading, JoinsWhatTouchesOrIsEvenlySpaced) {
    Draw({0, 0}, "up", kRed);
    Draw({16, 0}, "10\x82\x80%", kGreen);
    Draw({100, 2}, "lower");
    Draw({0, 20}, "a title", kWhite, 6);
    // Gaps of 4 pixels are narrow enough for one text, but each has a gap of 0 on one side, so the
    // three stay apart.
    Draw({0, 40}, "138");
    Draw({28, 40}, "8");
    Draw({40, 40}, "831");
    Draw({0, 60}, "ab", kWhite, 8);
    DrawTestText(picture, {0, 80}, "grey", kWhite, 0, true);
    EXPECT_EQ(picture.ReadText(), "up10.20% lower\na title\n138 8 831\na b\ngrey");
}

TEST_F(Reading, JoinsWideCharactersOfALargeTitle) {
    std::vector<uint8_t> rows(72, 0x24);
    picture.Stamp({100, 100}, {rows, 24, 24, "行"}, kWhite);
    // The gap of 40 pixels is 20 for each of two bytes, the widest allowed at 24 rows; the next
    // one comes to 56.
    picture.Stamp({164, 100}, {rows, 24, 24, "情"}, kWhite);
    picture.Stamp({300, 100}, {rows, 24, 24, "表"}, kWhite);
    EXPECT_EQ(picture.ReadText(), "行情 表");
}

TEST_F(Reading, BlanksOfAnEarlierTextJoinNothing) {
    Draw({0, 0}, "a    b");
    Clear();
    Draw({0, 0}, "a");
    // Replaces the note of the earlier b, whose four blanks would otherwise bridge the 32 pixels.
    Draw({40, 0}, "b");
    EXPECT_EQ(picture.ReadText(), "a b");
}

TEST_F(Reading, FollowsThePixelsWhateverWasStampedLast) {
    for (const auto& [first, second] : {std::pair("8", "3"), {"3", "8"}, {"1", "|"}, {"-", "8"}}) {
        Clear();
        Draw({8, 8}, first);
        const SavedBlock block = picture.Save({0, 0, 30, 30});
        Clear();
        Draw({8, 8}, second);
        EXPECT_EQ(picture.ReadText(), second);
        picture.Restore(block);
        EXPECT_EQ(picture.ReadText(), first);
    }
}

TEST_F(Reading, FindsTextInABlockThatWasPutElsewhere) {
    Draw({8, 8}, "a b");
    const SavedBlock block = picture.Save({0, 0, 40, 30});
    Clear();
    picture.Restore(block, {100, 200});
    ASSERT_EQ(picture.ReadText(), "a b");
    EXPECT_EQ(picture.ReadTexts()[0].at, (Point{108, 208}));
}

TEST_F(Reading, BearsLinesAndCoveredEdges) {
    const std::function<void(int)> damages[] = {
        [&](int colour) {
            picture.Line({0, 8}, {99, 8}, colour);
        },
        [&](int colour) {
            picture.Line({9, 0}, {9, 99}, colour);
        },
        [&](int colour) {
            picture.Line({0, 6}, {99, 6}, colour, LineStyle::kDotted, WriteMode::kXor);
        },
        [&](int colour) {
            // Rows 13 to 15 are the lower margin of a cell of 16 rows (16 * 3 / 16 = 3), where
            // wrong pixels don't rule a glyph out.
            picture.Fill({0, 13, 99, 30}, colour);
        },
        [&](int colour) {
            picture.Fill({0, 0, 99, 2}, colour);
        },
    };
    for (const auto& damage : damages) {
        for (const int colour : {kWhite, kRed, kBlack}) {
            Clear();
            Draw({0, 0}, "18a3");
            damage(colour);
            EXPECT_EQ(picture.ReadText(), "18a3") << &damage - damages << " in " << colour;
        }
    }
    // Not in black: pixels erased to the paper's colour must lie in one row or one column, which a
    // sloped line doesn't ensure.
    for (const int colour : {kWhite, kRed}) {
        Clear();
        Draw({0, 0}, "18a3");
        picture.Line({0, 2}, {40, 14}, colour);
        EXPECT_EQ(picture.ReadText(), "18a3") << colour;
    }
}

TEST_F(Reading, TellsLinesAtAPitchOfFourteenRowsApart) {
    Draw({0, 0}, "1.8a");
    picture.Fill({0, 14, 99, 29}, kBlack);
    Draw({0, 14}, "a-3");
    // Six of its eleven pixels are in row 1, at y 15, inside the cell of the a above. DropRivals
    // fills only y 3 to 12 of that cell, so the T survives.
    const uint8_t topHeavy[16] = {0, 0x7E, 8, 8, 8, 8, 8};
    picture.Stamp({24, 14}, {topHeavy, 8, 16, "T"}, kWhite);
    EXPECT_EQ(picture.ReadText(), "1.8a\na-3T");
}

TEST_F(Reading, PrefersACoveredGlyphToOneOfItsStrokes) {
    const uint8_t hook[16] = {0, 0, 0x3C, 0, 0, 0, 0, 0, 0, 0x3C, 0, 0x18, 0x18};
    Draw({0, 3}, "-");
    Clear();
    picture.Stamp({0, 10}, {hook, 8, 16, "?"}, kWhite);
    // Adds 16 wrong pixels in the lower margin. The score is still 4 * 12 - 16 = 32, while a
    // stroke of four pixels gets 16 at most; unweighted, it would be -4.
    picture.Fill({0, 24, 7, 25}, kWhite);
    EXPECT_EQ(picture.ReadText(), "?");
}

TEST_F(Reading, TakesNoDrawingForTextThatStoodThere) {
    const std::function<void()> drawings[] = {
        [] {},
        [&] { picture.Fill(kWholePicture, kWhite); },
        [&] {
            picture.Fill({0, 9, 99, 30}, kWhite);
        },
        [&] {
            // The line runs on beside any pixels that a glyph has in row 9, so IsMoreThanLines
            // doesn't count them as the glyph's own.
            picture.Line({0, 9}, {99, 9}, kWhite);
        },
        [&] {
            picture.Line({0, 12}, {99, 12}, kWhite, LineStyle::kDotted);
        },
        [&] {
            picture.Line({4, 0}, {4, 99}, kWhite);
        },
        [&] {
            picture.Line({4, 4}, {4, 13}, kWhite);
        },
    };
    for (const char* text : {"1", "8", "-", ".", "a"}) Draw({0, 0}, text);
    for (const auto& draw : drawings) {
        Clear();
        draw();
        EXPECT_EQ(picture.ReadText(), "") << &draw - drawings;
    }
}

}  // namespace
}  // namespace platform
