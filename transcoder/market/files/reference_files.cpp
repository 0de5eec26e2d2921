#include "transcoder/market/files/reference_files.h"

#include "platform/files.h"
#include "transcoder/market/files/file_failures.h"

namespace transcoder {

bool CheckWritten(MarketHost& host, int market, const std::string& path, Result result) {
    if (CheckFile(market, "写", path, result)) return true;
    host.state.owesReferenceFiles[market] = true;
    return false;
}

bool WriteReferenceFile(MarketHost& host, int market, const std::string& path, std::string_view content) {
    // They are another transcoder's then, which may have got the market a moment ago.
    if (host.state.standsBy[market]) return true;
    return CheckWritten(host, market, path, platform::ReplaceFile(path, content));
}

}  // namespace transcoder
