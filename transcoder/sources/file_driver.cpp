#include "transcoder/sources/file_driver.h"

#include <utility>

#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/source/market_names.h"
#include "transcoder/sources/listed_securities.h"

namespace transcoder {

FileDrv::FileDrv(MarketHost& host, int market) : CQuoteDriver(host), market_(market) {
    marketCode_ = FileSourceCode(market);
}

bool FileDrv::Start() {
    const char* const name = NamesOf(market_).name;
    const auto categories = CategoriesOf(host_, market_);
    if (!categories) {
        WriteLogFormat(kLogWarning, "[%s]文件驱动无法启动,市场类别尚未载入", name);
        return false;
    }
    std::vector<QuoteRecord> records = ReadNameTable(host_.settings, *categories);
    if (records.empty()) {
        WriteLogFormat(kLogError, "[%s]文件驱动无法启动,码表文件不存在或有误", name);
        return false;
    }
    PublishStockCount(host_, market_, static_cast<int>(records.size()));
    quotes_.Replace(std::move(records));
    // The engine selects only a source whose quotes are ready.
    const int today = platform::WallTime().Date8();
    readiness_.Set({today, today});
    isStarted_ = true;
    return true;
}

bool FileDrv::Stop() {
    isStarted_ = false;
    readiness_.Set({});
    return true;
}

}  // namespace transcoder
