#include "terminal/core/menus/name_search.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(NameSearchTest, MatchesCharactersInARowByTheirInitials) {
    PinyinTable pinyin;
    pinyin['X' - 'A'] = "馨鑫";
    pinyin['H' - 'A'] = "行";
    const struct {
        const char* name;
        const char* typed;
        bool matches;
    } cases[] = {{"中国样品", "ZG", true},
                 {"中国样品", ".g", true},
                 {"中国样品", "gyp", true},
                 {"中国样品", "ZY", false},
                 {"中国样品", "YP.", false},
                 {"中国样品公司", "PG", false},
                 {"啊澳芭座", "AABZ", true},
                 {"击挖", "JW", true},
                 {"击挖", "I", false},
                 {"击挖", "V", false},
                 {"鑫科", "XK", true},
                 {"亍科", "ZK", false},
                 {"银行", "YH", true},
                 {"银行", "YX", true},
                 {"电器Ｂ", "qb", true},
                 {"*ST样a本", "stYB", true},
                 {"上证５0", "Z50", true},
                 // Beyond GB2312: the first lies among the B's, the second ends in a letter.
                 {"\xB1\x40科", "BK", false},
                 {"\x81\x41科", "AK", false},
                 {"\x81\xB0科技", ".KJ", true},
                 {"", ".", false}};
    for (const auto& c : cases)
        EXPECT_EQ(MatchNameInitials(c.name, c.typed, pinyin), c.matches) << c.name << " " << c.typed;
}

}  // namespace
}  // namespace terminal
