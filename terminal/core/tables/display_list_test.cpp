#include "terminal/core/tables/display_list.h"

#include <gtest/gtest.h>

#include "terminal/core/base/test_root.h"
#include "terminal/core/tables/test_lists.h"

namespace terminal {
namespace {

TEST(DisplayListTest, HasTheIndexesThatFollowItsSection) {
    const TestRoot root;
    QuoteTables tables;
    MakeMainland(tables);
    User user;
    user.name = "NODE";
    const auto codes = [&] { return CodesOf(tables, LoadDisplayList(user, tables)); };
    EXPECT_EQ(codes(), "");

    std::string many = "\xEF\xBB\xBF[DISPLIST]\n";
    for (int i = 0; i < 13; ++i) many += "000016\n";
    PutFile(OwnConfigPath("INDEX.INI"), many);
    EXPECT_EQ(LoadDisplayList(user, tables).size(), 12u);

    // The second byte of the remark is a letter.
    PutFile(OwnUserPath(user, "INDEX.INI"),
            "[OTHER]\n000016\n[DISPLIST1]\r\n399004 \x81Z\r\n600000\n0,000300\n[MORE]\n 000 001;");
    EXPECT_EQ(codes(), "399004 000001");

    user.mode = LoginMode::kAnonymous;
    EXPECT_EQ(codes(), "");
}

}  // namespace
}  // namespace terminal
