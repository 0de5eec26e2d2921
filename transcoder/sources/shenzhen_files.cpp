#include "transcoder/sources/shenzhen_files.h"

#include "transcoder/base/ini_file.h"

namespace transcoder {

std::string FindOpenFundFile(const EngineSettings& settings) {
    const std::string folder =
        ReadSetting(".\\cfg\\ofpath.ini", "开放式基金行情库路径", "1.开放式基金行情库路径");
    return settings.KFJJMarketID == 0 || folder.empty() ? "" : folder + "\\jjxx.dbf";
}

void BtohFiles::ReadSettings() {
    const auto readPath = [](const char* key) {
        return ReadSetting(".\\cfg\\hgpath.ini", "深证B转H股行情库文件", key);
    };
    quotes.Watch(readPath("港股行情库"));
    information.Watch(quotes.Path().empty() ? "" : readPath("港股信息库"));

    MIniFile ini;
    if (Failed(ini.Open(".\\zvdrv.ini"))) ini.Open(".\\netdrv.ini");
    // Not ReadFloat: a rate of 0.01 in 32 bits spoils volumes from some millions on.
    const auto readRate = [&](const char* key) {
        return common::ParseDouble(ini.ReadString("Para", key, "1").GetBuffer());
    };
    rates = {readRate("SZ_BCHVOLRATE"), readRate("SZ_BCHABVOLRATE")};
}

}  // namespace transcoder
