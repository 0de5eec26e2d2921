#include "common/text.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <climits>

namespace common {
namespace {

constexpr size_t kNone = std::string_view::npos;

// The second byte of this character is a backslash, that of the other one the letter A.
constexpr std::string_view kWithBackslash = "誠";
constexpr std::string_view kWithLetter = "\x81\x41";

TEST(Text, SearchesStepOverWholeCharacters) {
    ASSERT_EQ(kWithBackslash, "\xD5\\");
    const std::string path = "D:\\誠信\\誠.txt";
    EXPECT_EQ(FindAnyOf(path, "\\/"), 2u);
    EXPECT_EQ(FindAnyOf(path, "\\/", 3), 7u);
    EXPECT_EQ(FindLastAnyOf(path, "\\/"), 7u);
    EXPECT_EQ(FindLastAnyOf("誠", "\\/"), kNone);
}

TEST(Text, SplitsBetweenCharacters) {
    using Pieces = std::vector<std::string_view>;
    EXPECT_EQ(Split("誠\\\\a\\", '\\'), (Pieces{"誠", "", "a", ""}));
    EXPECT_EQ(SplitLines("a\r\n\nb"), (Pieces{"a", "", "b"}));
    EXPECT_EQ(SplitLines("a\n"), Pieces{"a"});
    EXPECT_EQ(SplitLines(""), Pieces{});
}

TEST(Text, TrimsWholeCharacters) {
    EXPECT_EQ(Trim(" \t深圳 A \r\n"), "深圳 A");
    EXPECT_EQ(Trim(" \r\n"), "");
    EXPECT_EQ(TrimRight("data\\誠\\\\", "\\"), "data\\誠");
    EXPECT_EQ(TrimLeft("\\\\誠", "\\"), "誠");
}

TEST(Text, CutsBetweenCharacters) {
    EXPECT_EQ(Cut("A深圳", 5), "A深圳");
    EXPECT_EQ(Cut("A深圳", 4), "A深");
    EXPECT_EQ(Cut("深圳", 1), "");
    EXPECT_EQ(Cut("深圳", 0), "");
}

TEST(Text, OnlyLettersHaveCase) {
    const std::string mixed = std::string("aB") + std::string(kWithLetter) + "cD";
    EXPECT_EQ(ToLower(mixed), std::string("ab") + std::string(kWithLetter) + "cd");
    EXPECT_EQ(ToUpper("\x81\x61z"), "\x81\x61Z");

    EXPECT_TRUE(EqualNoCase(mixed, ToUpper(mixed)));
    EXPECT_FALSE(EqualNoCase("\x81\x41", "\x81\x61"));
    EXPECT_FALSE(EqualNoCase("ab", "abc"));
    EXPECT_LT(CompareNoCase("AB", "abc"), 0);
    EXPECT_GT(CompareNoCase("深", "z"), 0);
    EXPECT_GT(CompareNoCase("a", "_"), 0);
}

TEST(Text, ConvertsToUnicodeAndBack) {
    EXPECT_EQ(ToUtf8("L2 深圳"), "L2 \xE6\xB7\xB1\xE5\x9C\xB3");
    // Half a character, a byte that begins none, a character that only GB18030 has.
    for (const std::string text : {"", "深圳", "深\xC9", "\xFF深", "\x80\x20", "\x94\x39\xDA\x33 A"}) {
        EXPECT_EQ(FromUtf8(ToUtf8(text)), text);
    }
    EXPECT_EQ(FromUtf8("\xE6\xB7"), "\xE6\xB7");
}

TEST(Text, FormatsTextsOfAnyLength) {
    const std::string part(600, 'x');
    EXPECT_EQ(Format("%s|%d", part.c_str(), 7), part + "|7");
    EXPECT_EQ(Format("%05.1f%%", 2.25), "002.2%");
}

TEST(Text, ParsesNumbersAtTheStart) {
    const struct {
        const char* text;
        int integer;
        double real;
    } cases[] = {
        {"12", 12, 12},
        {" \t+12abc", 12, 12},
        {"-7.25", -7, -7.25},
        {".5e1x", 0, 5},
        {"3e", 3, 3},
        {"0x10", 0, 0},
        {"", 0, 0},
        {"  ", 0, 0},
        {"+-5", 0, 0},
        {"- 5", 0, 0},
        {"nan", 0, 0},
        {"-inf", 0, 0},
        {"99999999999", INT_MAX, 99999999999.0},
        {"-99999999999", INT_MIN, -99999999999.0},
        {"1e999", 1, DBL_MAX},
        {"-0.5e999", 0, -DBL_MAX},
        {"1e-999", 1, 0},
    };
    for (const auto& [text, integer, real] : cases) {
        EXPECT_EQ(ParseInt(text), integer) << text;
        EXPECT_EQ(ParseDouble(text), real) << text;
    }
    EXPECT_EQ(ParseDouble("1" + std::string(400, '0')), DBL_MAX);
    EXPECT_EQ(ParseDouble("0." + std::string(400, '0') + "1"), 0);
    EXPECT_EQ(ParseInt(std::string_view("1234").substr(0, 2)), 12);
}

TEST(Text, MatchesPatterns) {
    const struct {
        const char* text;
        const char* pattern;
        bool matches;
    } cases[] = {
        {"", "", true},
        {"a", "", false},
        {"", "**", true},
        {"", "?", false},
        {"sjshq.dbf", "*.DBF", true},
        {"sjshq.dbf.old", "*.dbf", false},
        {"sjshq.dbf", "s?s*.d*", true},
        {"sjshq.dbf", "sjshq", false},
        {"aab", "*ab", true},
        {"abcabd", "*a?d", true},
        {"xaxbxx", "*a*b*c", false},
        {"ab", "a*b*", true},
        {"aXbXc", "a*x?", true},
        {"a", "a?", false},
    };
    for (const auto& [text, pattern, matches] : cases) {
        EXPECT_EQ(MatchPattern(text, pattern, false), matches) << text << " as " << pattern;
    }
    EXPECT_FALSE(MatchPattern("a.dbf", "*.DBF", true));
}

TEST(Text, BytesAsHex) {
    const uint8_t bytes[] = {0x0A, 0x00, 0xF9};
    EXPECT_EQ(ToHex(bytes), "0A00F9");
    EXPECT_EQ(ToHex({}), "");
}

TEST(Text, FindsPatterns) {
    // The wildcard stands in a part that repeats itself.
    EXPECT_EQ(FindPattern("abaxabay", "a?ay"), 4u);
    EXPECT_EQ(FindPattern("abab", "ab", 1), 2u);
    EXPECT_EQ(FindPattern("abab", "ab", 3), kNone);
    EXPECT_EQ(FindPattern("ab", "", 2), 2u);
    EXPECT_EQ(FindPattern("ab", "", 3), kNone);
}

}  // namespace
}  // namespace common
