#include "transcoder/base/mstring.h"

#include <gtest/gtest.h>

#include "transcoder/base/error_code.h"

namespace transcoder {
namespace {

MString Trimmed(MString text, void (MString::*trim)()) {
    (text.*trim)();
    return text;
}

TEST(MString, IsMadeFromCharactersAndNumbers) {
    EXPECT_EQ(MString('x'), "x");
    EXPECT_EQ(MString('x', 300).GetLength(), 300);
    EXPECT_EQ(MString('\0', 3), "");
    EXPECT_EQ(MString(uint16_t{65535}), "65535");
    EXPECT_EQ(MString(4294967295u), "-1");
    EXPECT_EQ(MString(std::string_view("ab\0c", 4)), "ab");
}

TEST(MString, Joins) {
    MString text = "深";
    text += "圳";
    text += text;
    EXPECT_EQ("L2" + text + "!", "L2深圳深圳!");
    EXPECT_EQ(text.GetLength(), 8);
}

TEST(MString, ComparesUnsignedBytes) {
    const MString text = "abc";
    EXPECT_LT(text, "abd");
    EXPECT_GT(text, "ab");
    EXPECT_NE(text, "ABC");
    EXPECT_GT("深", MString("z"));
}

TEST(MString, FindsAndChangesBytes) {
    MString text = "abc";
    EXPECT_EQ(text.Find("b"), 1);
    EXPECT_EQ(text.Find("x"), kSubstringNotFound);
    EXPECT_EQ(text.GetAt(2), 'c');
    EXPECT_EQ(text.GetAt(3), '\0');
    EXPECT_EQ(text.SetAt(3, 'd'), kBadOffset);
    EXPECT_EQ(text.SetAt(0, 'X'), 1);
    EXPECT_EQ(text, "Xbc");
    EXPECT_EQ(text.SetAt(1, '\0'), 1);
    EXPECT_EQ(text, "X");
}

TEST(MString, FormatsFromItsOwnText) {
    MString text('x', 300);
    EXPECT_EQ(text.Format("%s%d", text.GetBuffer(), 42), 302);
    EXPECT_EQ(text, MString('x', 300) + "42");
}

TEST(MString, Trims) {
    const struct {
        const char* text;
        const char* left;
        const char* right;
    } cases[] = {
        {" \t a b\r\n", "a b\r\n", " \t a b"},
        {"   ", "   ", ""},
        {"a", "a", "a"},
        {"", "", ""},
    };
    for (const auto& [text, left, right] : cases) {
        EXPECT_EQ(Trimmed(text, &MString::TrimLeft), left);
        EXPECT_EQ(Trimmed(text, &MString::TrimRight), right);

        std::string buffer = text;
        MString::TrimLeft(buffer.data());
        EXPECT_STREQ(buffer.c_str(), left);
        buffer = text;
        MString::TrimRight(buffer.data());
        EXPECT_STREQ(buffer.c_str(), right);
    }
}

}  // namespace
}  // namespace transcoder
