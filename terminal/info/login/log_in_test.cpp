#include "platform/test_size_limit.h"
#include "terminal/info/login/files/user_scrambler.h"
#include "terminal/info/login/test_login.h"

namespace terminal {
namespace {

using ::testing::HasSubstr;
using enum LoginMode;

TEST_F(LoginTest, AGuestHasTheOfficesAccountAndWritesNothing) {
    session.site.anonymousAccount = "visitor";
    station.reset();
    // Asked for, in an office without users, and as a node without a name.
    for (const LoginMode mode : {kAnonymous, kUndecided, kNetNode}) {
        EXPECT_EQ(LogInWith(mode, mode == kNetNode ? "" : "anna", ""), "visitor");
        EXPECT_TRUE(user.IsGuest());
    }
    EXPECT_FALSE(platform::Exists(RootPath("visitor")) || platform::Exists(RootPath("USER2")));
}

TEST_F(LoginTest, ANewNodeGetsARecordKeyedByItsNameAndFindsItAgain) {
    ASSERT_EQ(LogInWith(kNetNode, "", ""), "USER2\\0012ABCD");
    EXPECT_EQ(user.mode, kNetNode);
    EXPECT_TRUE(platform::Exists(RootPath("USER2\\0012ABCD\\BS")));
    std::string stored = ReadWhole(RootPath("USER2\\0012ABCD\\USER.DAT"));
    EncodeUserRecord(Direction::kDescramble, common::MutableArrayBytes(stored),
                     {'0', '0', '1', '2', 'A', 'B', 'C', 'D'});
    EXPECT_EQ(stored, "0012ABCD0012ABCD" + std::string(240, '\0'));

    user.record.cardUses = 7;
    ASSERT_TRUE(WriteUserFile(user));
    LogInWith(kNetNode, "", "");
    EXPECT_EQ(int{user.record.cardUses}, 7);
    EXPECT_EQ(reports.Take(), "");
}

TEST_F(LoginTest, NoNameLeadsANodeIntoARegisteredUsersFolder) {
    Register("anna", "secret");
    EXPECT_EQ(LogInWith(kNetNode, "anna", ""), "USER2\\anna");
    EXPECT_EQ(TextIn(user.record.password), "anna");

    EXPECT_EQ(LogInWith(kNetNode, "../USER1", ""), "USER2\\0012ABCD");
    EXPECT_NE(reports.Take(), "");
    station.reset();
    EXPECT_EQ(LogInWith(kNetNode, "..", ""), "trilk");
}

TEST_F(LoginTest, ANodeGetsInWhateverBecameOfItsRecord) {
    const std::string path = RootPath("USER2\\desk\\USER.DAT");
    {
        const platform::FileSizeLimit limit(100);
        EXPECT_EQ(LogInWith(kNetNode, "desk", ""), "USER2\\desk");
    }
    EXPECT_THAT(reports.Take(), HasSubstr(path));

    for (const std::string& damaged : {std::string(255, 'x'), std::string(256, 'x')}) {
        PutFile(path, damaged);
        EXPECT_EQ(LogInWith(kNetNode, "desk", ""), "USER2\\desk");
        EXPECT_TRUE(HasOwnRecord(user));
        EXPECT_EQ(ReadWhole(path), damaged);
    }
}

TEST_F(LoginTest, TheSamplesUserGetsIn) {
    for (const char* file : {"SYSCFG/CFG/SITE.INI", "SYSDATA/USER/USERSYS.DAT", "USER1/demo/USER.DAT"})
        PutFile(RootPath(file), ReadWhole(std::string(SAMPLE_ROOT "/") + file));
    session.site = ReadSiteSettings();

    EXPECT_EQ(LogInWith(kUndecided, "", "demo\rdemo\r"), "USER1\\demo");
    EXPECT_EQ(session.site.nodePassword.size(), 8u);
    EXPECT_FALSE(session.site.maintenance);
    EXPECT_EQ(reports.Take(), "");
}

}  // namespace
}  // namespace terminal
