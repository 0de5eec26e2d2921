#include "common/text_converter.h"

#include <gtest/gtest.h>

#include "common/text.h"

namespace common {
namespace {

TEST(TextConverter, FilesGetNoCharacterBeyondGbk) {
    const struct {
        const char* unicode;
        const char* gbk;
    } cases[] = {
        {"1000m\xC2\xB2", "1000m2"},
        {"\xEF\x82\xB7\xC2\xA0\xE6\xB7\xB1\xC2\xAE", "· 深R"},
        {"\xE2\x91\xB3\xE2\x81\x84\xC3\xBF\xE2\x82\x89\xE2\x9C\x94\xC3\x9D", "⒇/y9√Y"},
        {"\xE2\x82\xAC\xC3\xA9\xC2\xB7", "€é·"},
        // An accent behind its letter, and what has no width.
        {"\xEF\xBB\xBF"
         "e\xCC\x81\xE2\x80\x8B.",
         "e."},
        {"\xF0\x9F\x98\x80\xE2\x9D\xA4\xEF\xB8\x8F\xC2\xBD.", "???."},
        // Half a character in front of a letter and at the end, and bytes that begin none.
        {"\xE6\xB7"
         "A\x80\xFF\xF0\x9F\x98",
         "?A???"},
    };
    for (const auto& [unicode, gbk] : cases) EXPECT_EQ(ToUtf8(ToGbk(unicode)), ToUtf8(gbk)) << unicode;
}

TEST(TextConverter, FilesGetNoSignThatTerminalsCantDraw) {
    EXPECT_EQ(ToUtf8(ToGbk(ToUtf8("1000㎡，2024–2025年，二〇二五年﹕╔℡㈱¬镕〒"))),
              ToUtf8("1000m2，2024-2025年，二○二五年：┏TEL株┐镕〒"));
}

}  // namespace
}  // namespace common
