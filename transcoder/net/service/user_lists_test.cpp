#include "transcoder/net/service/user_lists.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/test_folder.h"

namespace transcoder {
namespace {

class UserListsTest : public testing::Test {
protected:
    UserListsTest() {
        std::filesystem::create_directory("cfg");
        Put("shl2user.ini",
            "Ann,secret\r\n"
            "\r\n"
            ",nobody\r\n"
            "open\r\n" +
                std::string(40, 'n') +
                ",x\r\n"
                "limited,pw,more\r\n");
        Put("szl2user.ini", "ann,Secret\nlimited,pw\n");
        Put("shl2limt.ini", "LIMITED\r\n");
        Put("szl2limt.ini", "limited,any\r\n");
    }
    static void Put(const char* name, const std::string& text) {
        platform::ReplaceFile(std::string("cfg/") + name, text);
    }

    const platform::TestFolder folder_;
    platform::ManualClock clock_{{2024, 3, 5, 9, 0, 0}};
};

TEST_F(UserListsTest, KnowWhoMayHaveWhichMarket) {
    const std::string cut(31, 'n');
    const struct {
        std::string name, password;
        bool isKnown;
        int rights;
    } cases[] = {
        {"ANN", "SECRET", true, 3}, {"Ann", "secre", false, 0},  {"Ann", "", false, 0},
        {"open", "", true, 1},      {"limited", "pw", true, 0},  {"", "", false, 0},
        {"", "nobody", false, 0},   {cut, "nnnnnnnn", false, 0}, {cut, "x", false, 0},
    };
    UserLists lists;
    for (const auto& [name, password, isKnown, rights] : cases) {
        const UserLists::Access access = lists.Check(name, password);
        EXPECT_EQ(access.isKnown, isKnown) << name << " " << password;
        EXPECT_EQ(access.rights, rights) << name << " " << password;
    }
    namespace fs = std::filesystem;
    EXPECT_EQ(fs::status("cfg/shl2user.ini").permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(UserListsTest, ChangesCountWithinAMinuteAndALostListStays) {
    UserLists lists;
    Put("shl2user.ini", "bob,b\r\n");
    EXPECT_EQ(lists.Check("bob", "b").rights, 0);
    clock_.Advance(60'000);
    EXPECT_EQ(lists.Check("bob", "b").rights, 1);
    std::filesystem::remove("cfg/shl2user.ini");
    clock_.Advance(60'000);
    EXPECT_EQ(lists.Check("bob", "b").rights, 1);

    std::string many;
    for (int i = 0; i < 250; ++i) many += "user" + std::to_string(i) + ",p\r\n";
    Put("shl2user.ini", many);
    clock_.Advance(60'000);
    EXPECT_TRUE(lists.Check("user199", "p").isKnown);
    EXPECT_FALSE(lists.Check("user200", "p").isKnown);
}

}  // namespace
}  // namespace transcoder
