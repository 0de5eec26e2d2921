#include "transcoder/market/reference/reference_files.h"

#include "platform/files.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/files/file_failures.h"

namespace transcoder {

std::string ReadFolderSetting(std::string_view key, std::string_view missing) {
    return ReadSetting(".\\netdrv.ini", "Path", key, missing);
}

bool CheckWritten(int market, const std::string& path, Result result) {
    return CheckFile(market, "写", path, result);
}

bool WriteReferenceFile(int market, const std::string& path, std::string_view content) {
    return CheckWritten(market, path, platform::ReplaceFile(path, content));
}

}  // namespace transcoder
