// The terminal's font files, as the build has made them.
#include "common/datatree/font_files.h"

#include <gtest/gtest.h>

#include <set>

#include "platform/files.h"
#include "sample/terminal_fonts/bitmap.h"

namespace sample {
namespace {

std::vector<Bitmap> ReadFont(const std::string& name, int width, int height) {
    std::string content;
    platform::ReadFile(FONT_FOLDER + name, content);
    const int rowBytes = (width + 7) / 8;
    std::vector<Bitmap> glyphs;
    for (common::ByteReader reader(common::BytesOf(content)); reader.Left() > 0 && reader.Ok();)
        glyphs.emplace_back(width, rowBytes, reader.Take(rowBytes * height));
    return glyphs;
}

int InkHeight(const Bitmap& glyph) { return glyph.InkEnd() - glyph.InkTop(); }

std::string MarksAndDigits() {
    std::string codes{common::kLevelMark, common::kUpMark, common::kDownMark, common::kRiseArrow,
                      common::kFallArrow};
    for (char digit = '0'; digit <= '9'; ++digit) codes += {digit, common::SmallDigit(digit)};
    return codes;
}

TEST(FontFiles, LettersDigitsAndMarksCanBeToldApart) {
    for (const auto& glyphs :
         {ReadFont("ASC08.FON", 8, 8), ReadFont("ASC16.FON", 8, 16), ReadFont("ASC24.FON", 12, 24)}) {
        ASSERT_EQ(glyphs.size(), 256u);
        std::set<std::string> seen;
        for (const char code :
             MarksAndDigits() + " =+-.:%ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz")
            EXPECT_TRUE(seen.insert(glyphs[code].Rows()).second) << int{code} << " of " << glyphs[0].Height();
        for (char digit = '0'; digit <= '9'; ++digit) {
            const Bitmap& small = glyphs[common::SmallDigit(digit)];
            EXPECT_LE(InkHeight(small) * 4, InkHeight(glyphs[digit]) * 3) << digit;
            EXPECT_EQ(small.InkEnd(), glyphs[digit].InkEnd()) << digit;
        }
    }
}

TEST(FontFiles, NumbersSurviveLinesOfFourteenRows) {
    const std::vector<Bitmap> glyphs = ReadFont("ASC16.FON", 8, 16);
    for (const char code : MarksAndDigits()) {
        EXPECT_GE(glyphs.at(code).InkTop(), 2) << int{code};
        EXPECT_LE(glyphs.at(code).InkEnd(), 14) << int{code};
    }
}

// Of a character in a file of Chinese ones.
int NumberOf(const char* text) { return (text[0] - 0xA1) * 94 + text[1] - 0xA1; }

TEST(FontFiles, FullWidthLettersAndDigitsAreTheHalfWidthOnesInTheMiddle) {
    const std::vector<Bitmap> singles = ReadFont("ASC16.FON", 8, 16);
    const std::vector<Bitmap> doubles = ReadFont("CHN16.FON", 16, 16);
    for (const auto& [wide, narrow] :
         {std::pair{"Ａ", 'A'}, {"Ｚ", 'Z'}, {"ｚ", 'z'}, {"０", '0'}, {"．", '.'}}) {
        Bitmap expected(16, 16);
        expected.Paste(singles.at(narrow), 4, 0);
        EXPECT_EQ(doubles.at(NumberOf(wide)).Rows(), expected.Rows()) << narrow;
    }
}

TEST(FontFiles, ChineseCharactersStandInTheirOrder) {
    for (const auto& glyphs : {ReadFont("CHN16.FON", 16, 16), ReadFont("CHN24.FON", 24, 24)}) {
        ASSERT_EQ(glyphs.size(), 8178u);
        const auto isShown = [](const Bitmap& glyph) { return InkHeight(glyph) > 0; };
        EXPECT_EQ(std::count_if(glyphs.begin() + NumberOf("啊"), glyphs.end(), isShown), 6763);
        EXPECT_LE(InkHeight(glyphs[NumberOf("一")]), 2);
        EXPECT_FALSE(isShown(glyphs[0]));
        EXPECT_FALSE(isShown(glyphs[NumberOf("\xA2\xFE")]));
    }
}

}  // namespace
}  // namespace sample
