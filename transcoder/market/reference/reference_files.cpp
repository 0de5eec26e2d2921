/*
 * Settings and writes shared by the makers of reference files. WriteReferenceFile replaces a file
 * as a whole and passes the result to CheckWritten, which serves other ways of writing too.
 */
#include "transcoder/market/reference/reference_files.h"

#include "platform/files.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/files/file_failures.h"

namespace transcoder {

std::string ReadFolderSetting(std::string_view key, std::string_view missing) {
    return ReadSetting(".\\netdrv.ini", "Path", key, missing);
}

bool CheckWritten(MarketHost& host, int market, const std::string& path, Result result) {
    if (CheckFile(market, "写", path, result)) return true;
    // Set on failure and not cleared by a later success here, since another file of the market may
    // still be owed.
    host.state.owesReferenceFiles[market] = true;
    return false;
}

bool WriteReferenceFile(MarketHost& host, int market, const std::string& path, std::string_view content) {
    return CheckWritten(host, market, path, platform::ReplaceFile(path, content));
}

}  // namespace transcoder
