#include "transcoder/app/window/settings_file.h"

#include <filesystem>

#include "transcoder/app/window/test_page.h"

namespace transcoder {
namespace {

namespace fs = std::filesystem;

class SettingsFile : public testing::Test {
protected:
    static void Put(std::string_view content) {
        platform::ReplaceFile("l2mdx.ini", content);
        fs::permissions("l2mdx.ini", fs::perms(0664));
    }
    static int Mode() { return static_cast<int>(fs::status("l2mdx.ini").permissions()); }

    platform::TestFolder folder;
};

TEST_F(SettingsFile, IsPrivateOnceItHoldsAPassword) {
    EXPECT_FALSE(Failed(SaveSettings({{"SHL2", "Psw", "密码"}})));
    EXPECT_EQ(Mode(), 0600);

    Put("; kept\r\n");
    ProtectSettingsFile();
    EXPECT_FALSE(Failed(SaveSettings({{"SHL2", "Psw", ""}})));
    EXPECT_EQ(Mode(), 0664);
    EXPECT_FALSE(Failed(SaveSettings({{"SHL2", "Psw", "a=[b]"}})));
    EXPECT_EQ(Mode(), 0600);
    EXPECT_EQ(ReadWhole("l2mdx.ini"), "; kept\r\n[SHL2]\r\nPsw = a=[b]\r\n");

    for (const char* section : {"SHL2", "SHDRV", "SZDRV", "Proxy"}) {
        Put(common::Format("[%s]\nPsw=a\n", section));
        ProtectSettingsFile();
        EXPECT_EQ(Mode(), 0600) << section;
    }
}

TEST_F(SettingsFile, RefusesWhatWouldNotComeBackAsOneValue) {
    Put("");
    for (const std::string& value :
         {std::string("a\n[PATH]\nDATA=/"), {"a\rb=1"}, {"a\tb=1"}, {"a;b"}, std::string(256, 'a')})
        EXPECT_TRUE(Failed(SaveSettings({{"SETTING", "A", "1"}, {"SHL2", "User", value}}))) << value;
    EXPECT_EQ(ReadWhole("l2mdx.ini"), "");
}

TEST_F(SettingsFile, OneThatCantBeReadIsNotReplaced) {
    constexpr uintmax_t kTooLargeToRead = 3ULL << 30;
    Put("");
    fs::resize_file("l2mdx.ini", kTooLargeToRead);
    EXPECT_TRUE(Failed(SaveSettings({{"SETTING", "A", "1"}})));
    EXPECT_EQ(fs::file_size("l2mdx.ini"), kTooLargeToRead);
}

}  // namespace
}  // namespace transcoder
