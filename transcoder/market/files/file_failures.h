// How a market tells that it could not read, write, delete or back up a file. For any thread.
#pragma once

#include <string>

#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/market_names.h"

namespace transcoder {

// False when the result is a failure, which goes to the error log. The action is the line's verb, such as
// "写".
inline bool CheckFile(int market, const char* action, const std::string& path, Result result) {
    if (Failed(result))
        WriteLogFormat(kLogError, "[%s]市场%s文件[%s]失败,错误代码[%s]", NamesOf(market).name, action,
                       path.c_str(), NumberAndWords(result).c_str());
    return !Failed(result);
}

}  // namespace transcoder
