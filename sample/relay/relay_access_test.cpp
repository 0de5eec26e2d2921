/*
 * Connects a root twice, each time with another port, and checks what is set anew and what is
 * kept. The first time switches the transcoder over to the drivers; the second must bring them the
 * new port without undoing a choice made in between.
 */
#include "sample/relay/relay_access.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "sample/data_root/data_root.h"
#include "transcoder/base/ini_file.h"

namespace sample {
namespace {

TEST(RelayAccess, ReachesTheDriversOfAnOldRootAndLeavesItsUserTheChoice) {
    const platform::TestFolder folder;
    const auto mode = [] {
        return transcoder::ReadIntegerSetting("L2MDX/l2mdx.ini", "SETTING", "SzDrvMode", -1);
    };
    // A root with transcoder settings but without the drivers' files, which ConnectDrivers takes
    // for one not yet connected.
    platform::PutFile("L2MDX/l2mdx.ini", "[SETTING]\nSzDrvMode=1\n[SZL2]\nEnable=0\n");
    MakeRelayAccess();
    ConnectDrivers(1001);
    EXPECT_EQ(mode(), 0);
    EXPECT_EQ(transcoder::ReadSetting("L2MDX/l2mdx.ini", "SZL2", "Enable"), "1");

    SetTranscoderSetting("SzDrvMode", 1);
    MakeRelayAccess();
    ConnectDrivers(1002);
    EXPECT_EQ(mode(), 1);
    const RelayAccess access = ReadRelayAccess("relay/");
    // Bytes, not digits: the settings hold the key as 16 hexadecimal digits.
    EXPECT_EQ(access.key.size(), 8u);
    for (const std::string driver : {"L2MDX/korvelin", "L2MDX/korvelax"}) {
        EXPECT_TRUE(platform::Exists(driver + ".so"));
        EXPECT_EQ(transcoder::ReadIntegerSetting(driver + ".ini", "Server", "Port0", 0), 1002);
        EXPECT_EQ(transcoder::ReadSetting(driver + ".ini", "Login", "Password"), access.password);
        // The file holds the login's password, so only its owner may read or write it.
        EXPECT_EQ(std::filesystem::status(driver + ".ini").permissions(), std::filesystem::perms(0600));
    }
}

}  // namespace
}  // namespace sample
