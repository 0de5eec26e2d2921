#include "transcoder/app/engine/data_folders.h"

#include "platform/files.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

namespace {

void Create(const std::string& folder) {
    if (const Result result = platform::CreateFolders(folder); Failed(result))
        WriteLogFormat(kLogError, "创建目录[%s]失败,错误代码[%s]", folder.c_str(),
                       NumberAndWords(result).c_str());
}

}  // namespace

// Folders below these, for lines and backups, are made by their writers.
void CreateDataFolders(const EngineSettings& settings) {
    CreateLogDirectory();
    Create(".\\cfg");
    for (int market = 0; market < settings.MarketCount(); ++market) {
        Create(RealtimeFolderOf(settings, market));
        Create(HistoryFolderOf(settings, market));
    }
}

}  // namespace transcoder
