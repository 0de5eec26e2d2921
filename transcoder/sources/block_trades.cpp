#include "transcoder/sources/block_trades.h"

#include <utility>

#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

void CBlockTradeService::Start(bool isTest) {
    if (std::exchange(isStarted_, true)) return;
    const bool isWanted = ReadIntegerSetting(kSettingsFile, "BLOCKTRAD", "Enable", 0) != 0;
    WriteLogFormat(isWanted ? kLogWarning : kLogSystem, "[大宗交易]服务启动%s,未配置数据源",
                   isTest ? "(测试)" : "");
}

void CBlockTradeService::Stop() {
    if (std::exchange(isStarted_, false)) WriteLog(kLogSystem, "[大宗交易]服务停止");
}

}  // namespace transcoder
