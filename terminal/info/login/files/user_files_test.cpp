#include "terminal/info/login/files/user_files.h"

#include <gmock/gmock.h>

#include "platform/test_reports.h"
#include "platform/test_size_limit.h"
#include "terminal/core/base/fields.h"
#include "terminal/core/base/test_root.h"

namespace terminal {
namespace {

namespace fs = std::filesystem;
using ::testing::HasSubstr;
using ::testing::Not;

class UserFilesTest : public ::testing::Test {
protected:
    const TestRoot root;
    platform::TestReports reports;
    User user{.name = "anna", .record = NewUserRecord("anna", "secret"), .key = {1, 0, 3, 4, 5, 6, 7, 8}};
    const std::string path = BuildSystemFilePath(SystemFile::kUserRecord, user);
};

TEST_F(UserFilesTest, KeepsPasswordsAndKeysFromOtherReaders) {
    PutFile(path, "open to all");
    ASSERT_TRUE(WriteUserFile(user));
    ASSERT_TRUE(WriteUserList({{}}, {}));

    EXPECT_THAT(ReadWhole(path), Not(HasSubstr("secret")));
    for (const char* file : {"../../USER2/anna/USER.DAT", "../../SYSDATA/USER/USERSYS.DAT"})
        EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write) << file;
}

TEST_F(UserFilesTest, AFailedWriteLeavesWhatWasThere) {
    const auto failsOnAFullDisk = [&] {
        const platform::FileSizeLimit limit(100);
        return !WriteUserFile(user);
    };
    EXPECT_TRUE(failsOnAFullDisk());
    EXPECT_FALSE(platform::Exists(path));
    EXPECT_THAT(reports.Take(), HasSubstr("USER.DAT"));

    ASSERT_TRUE(WriteUserFile(user));
    user.record = NewUserRecord("anna", "other");
    EXPECT_TRUE(failsOnAFullDisk());
    ASSERT_TRUE(ReadUserFile(user));
    EXPECT_EQ(TextIn(user.record.password), "secret");
}

TEST_F(UserFilesTest, TheListEndsWithItsLastWholeRecord) {
    UserList list(2);
    SetText(list[1].name, "12345678");
    SiteSettings site;
    site.siteKey = user.key;
    site.siteNumber = 77;
    ASSERT_TRUE(WriteUserList(list, site));
    platform::AppendToFile(BuildSystemFilePath(SystemFile::kUserList), "rest");

    list = ReadUserList(site).value();
    ASSERT_EQ(list.size(), 2u);
    EXPECT_EQ(TextIn(list[1].name), "12345678");
}

TEST_F(UserFilesTest, TheCurrentEntryIsOneOfThoseThatAreCounted) {
    const struct {
        int16_t count;
        const char* current;
        const char* settled;
    } cases[] = {
        {2, "second", "second"}, {1, "second", "first"}, {-1, "second", "first"}, {9999, "x", "first"}};
    SetText(user.record.entries[0].name, "first");
    SetText(user.record.entries[1].name, "second");
    for (const auto& [count, current, settled] : cases) {
        user.record.entryCount = count;
        SetText(user.record.currentEntry, current);
        MakeUserDirs(user);
        EXPECT_EQ(TextIn(user.record.currentEntry), settled) << count;
    }
    EXPECT_EQ(int{user.record.entryCount}, 4);
}

}  // namespace
}  // namespace terminal
