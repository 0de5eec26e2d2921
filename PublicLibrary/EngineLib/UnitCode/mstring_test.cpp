#include "PublicLibrary/EngineLib/UnitCode/mstring.h"

#include <gtest/gtest.h>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"

namespace engine {
namespace {

template <class Change>
MString Changed(MString text, Change change) {
    change(text);
    return text;
}

TEST(String, IsMadeAndTakenApart) {
    const MString abc = "abc";
    const MString pair = "a=b=c";
    const std::pair<MString, std::string> cases[] = {
        {MString('x', 3), "xxx"},
        {MString(int16_t{-2}), "-2"},
        {MString(0xFFFFFFFFu), "4294967295"},
        {MString(1.5f), "1.500000"},
        {MString(false), "false"},
        {"<" + abc + ">", "<abc>"},
        {abc.Left(2), "ab"},
        {abc.Left(3), ""},
        {abc.Left(-1), ""},
        {abc.Right(3), "abc"},
        {abc.Right(4), ""},
        {abc.Right(INT32_MIN), ""},
        {abc.Mid(0, 3), "abc"},
        {abc.Mid(1, UINT32_MAX), ""},
        {pair.Before("="), "a"},
        {pair.After("="), "b=c"},
        {pair.Before("x"), ""},
        {MString("\t a  b\t\tc ").CollapseSpaces(), "\ta b c "},
        {Changed(" \t\r\n", [](MString& text) { text.TrimLeft(); }), ""},
        {Changed(abc, [](MString& text) { text.SetAt(1, '\0'); }), "a"},
        {Changed(abc, [](MString& text) { text.SetAt(3, 'd'); }), "abcd"},
        {Changed(pair, [](MString& text) { text.Format("[%s]", text.GetBuffer()); }), "[a=b=c]"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text.GetBuffer(), expected);
    EXPECT_EQ(MString(abc).SetAt(4, 'x'), kBadArgument);
}

TEST(String, SplitsAtWholeCharactersAlsoIntoItself) {
    // The second byte of this character is a backslash.
    MString rest = "乗a\\b";
    MString first = "old";
    EXPECT_EQ(rest.Find("\\"), 3);
    EXPECT_EQ(rest.Split("\\", first, rest), kSuccess);
    EXPECT_EQ(first, "乗a");
    EXPECT_EQ(rest.Split("\\", first, rest), Failure(0xA0000004));
    EXPECT_EQ(first + rest, "乗ab");
}

TEST(String, GivesNumbers) {
    EXPECT_EQ(MString(" -12x").ToLong(), -12);
    EXPECT_EQ(MString("4000000000").ToULong(), 4000000000u);
    EXPECT_EQ(MString("5000000000").ToULong(), UINT32_MAX);
    EXPECT_EQ(MString("-2").ToULong(), UINT32_MAX - 1);
    EXPECT_TRUE(MString("TRUE").ToBool());
    EXPECT_FALSE(MString("1").ToBool());
}

TEST(String, FillsBuffersWithWholeCharacters) {
    char buffer[6];
    EXPECT_STREQ(SafeStrncpy(buffer, "深圳市", sizeof(buffer)), "深圳");
    EXPECT_STREQ(SafeStrncat(buffer, "abc", sizeof(buffer)), "深圳a");
    EXPECT_STREQ(SafeStrncat(buffer, "abc", sizeof(buffer)), "深圳a");
    EXPECT_EQ(SafeStrncpy(buffer, nullptr, sizeof(buffer)), nullptr);
    EXPECT_EQ(SafeFormat(buffer, sizeof(buffer), "%d", 1234567), 5);
    EXPECT_STREQ(buffer, "12345");
    EXPECT_EQ(SafeFormat(buffer, 0, "x"), -1);
}

}  // namespace
}  // namespace engine
