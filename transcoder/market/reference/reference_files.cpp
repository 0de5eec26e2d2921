#include "transcoder/market/reference/reference_files.h"

#include "platform/files.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/market/market_names.h"

namespace transcoder {

std::string ReadFolderSetting(std::string_view key, std::string_view missing) {
    MIniFile ini;
    ini.Open(".\\netdrv.ini");
    return std::string(ini.ReadString("Path", key, missing));
}

bool CheckWritten(int market, const std::string& path, Result result) {
    if (Failed(result))
        WriteLogFormat(kLogError, "[%s]市场写文件[%s]失败,错误代码[%d]", NamesOf(market).name, path.c_str(),
                       result);
    return !Failed(result);
}

bool WriteReferenceFile(int market, const std::string& path, std::string_view content) {
    return CheckWritten(market, path, platform::ReplaceFile(path, content));
}

}  // namespace transcoder
