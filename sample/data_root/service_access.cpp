#include "sample/data_root/service_access.h"

#include "common/text.h"
#include "sample/data_root/data_root.h"
#include "sample/day/failure.h"
#include "transcoder/base/ini_file.h"

namespace sample {
namespace {

constexpr char kGateway[] = "SYSCFG/CFG/L2.INI";

// The first of two ports, below those that the system gives away.
int FirstPort() {
    constexpr int kLowest = 0x5000;
    constexpr int kPairs = 0x1000;
    return kLowest + 2 * static_cast<int>(std::hash<std::string>()(platform::CurrentFolder()) % kPairs);
}

}  // namespace

void ConnectTerminal() {
    if (platform::Exists(kGateway)) return;
    AllowTerminal(common::kShenzhen);
    const std::string settings = kTranscoderFolder + std::string(transcoder::kSettingsFile);
    transcoder::MIniFile ini;
    Require(ini.Open(settings), settings);
    Require(ini.WriteInteger("Service", "Port", FirstPort()), settings);
    Require(ini.Close(), settings);
    WriteWhole(kGateway, common::Format("[Gateway]\r\nNet=7F000001\r\nNode=000000000001\r\nSocket=%d\r\n",
                                        FirstPort()));
}

void AllowTerminal(int market) {
    const std::string path =
        kTranscoderFolder +
        std::string(market == common::kShanghai ? "cfg/shl2user.ini" : "cfg/szl2user.ini");
    Require(platform::MakePrivate(path), path);
    std::string users;
    Require(platform::ReadFile(path, users), path);
    users +=
        common::Format("%s,%s\r\n", kNetNode,
                       transcoder::ReadSetting("SYSCFG/CFG/SITE.INI", "ACCOUNTS", "NodePassword").c_str());
    WriteWhole(path, users);
}

}  // namespace sample
