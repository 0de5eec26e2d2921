/*
 * Connects a root with old settings twice, with other ports the second time, and checks what the
 * settings and the Level-2 user list hold after that.
 */
#include "sample/upstream/upstream_access.h"

#include <gtest/gtest.h>

#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "sample/relay/relay_access.h"
#include "transcoder/base/ini_file.h"

namespace sample {
namespace {

TEST(UpstreamAccess, ReachesTheClientsOfAnOldRootAndLeavesItsUserTheChoice) {
    const platform::TestFolder folder;
    const std::string settings = "L2MDX/l2mdx.ini", users = "L2MDX/cfg/shl2user.ini";
    // SHL2 has no SERVERPORT here, which makes the first connect switch both clients on.
    platform::PutFile(settings, "[SHL2]\nUser=x\n[SHDRV]\nEnable=0\n[SZDRV]\nEnable=0\n");
    platform::PutFile(users, "somebody,pw\r\n");
    MakeRelayAccess();
    // The login is made before it is read, and is what both clients have to get as Psw.
    const std::string password = ReadRelayAccess(kRelayFolder).password;
    const auto read = [&](const char* section) {
        std::string told;
        for (const char* key : {"Enable", "SERVERPORT", "PUSHPORT"})
            told += transcoder::ReadSetting(settings, section, key) + ' ';
        EXPECT_EQ(transcoder::ReadSetting(settings, section, "Psw"), password);
        return told;
    };
    platform::PutFile("relay/upstream_ports", "1001,1002");
    ConnectUpstreamClients();
    EXPECT_EQ(read("SHL2"), "1 1001 1002 ");
    EXPECT_EQ(read("SHDRV"), "1 1001 1002 ");
    EXPECT_EQ(transcoder::ReadSetting(settings, "SZDRV", "Enable"), "0");

    transcoder::MIniFile ini;
    ini.Open(settings);
    ini.WriteString("SHL2", "Enable", "0");
    ini.Close();
    platform::PutFile("relay/upstream_ports", "1003,1004");
    ConnectUpstreamClients();
    EXPECT_EQ(read("SHL2"), "0 1003 1004 ");
    // The right was added by the first connect; a second line would show that the later one
    // repeated it.
    EXPECT_EQ(platform::ReadWhole(users), "somebody,pw\r\nsample,\r\n");
}

}  // namespace
}  // namespace sample
