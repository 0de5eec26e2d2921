#include "transcoder/market/history/closed_market.h"

#include "common/text.h"
#include "platform/notices.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr int kPauseMillis = 50;

}  // namespace

MCriticalSection HistoryFileLock;

ClosedMarket::ClosedMarket(MarketContext& context)
    : market(context.market),
      names(context.names),
      host(context.host),
      categories(*context.categories),
      day(*context.day),
      layout(day.layout),
      files(context.files),
      context_(context) {}

common::TradingPeriods ClosedMarket::PeriodsOf(int position) const {
    const bool isLongDay = market != kHongKong && day.Snapshot(position).category == kLongDayCategory;
    return categories.kinds[isLongDay ? kLongDayCategory : 0].periods;
}

std::string ClosedMarket::HistoryFolder() const { return context_.HistoryFolder(); }

std::string ClosedMarket::HistoryPath(std::string_view name) const { return context_.HistoryPath(name); }

bool ClosedMarket::MakeFolder(const std::string& path) const {
    const Result result = MFile::CreateDirTree(path);
    if (!Failed(result)) return true;
    const std::string text = "无法创建" + path;
    WriteLogFormat(kLogError, "[%s]市场%s,错误代码[%s]", names.name, text.c_str(),
                   NumberAndWords(result).c_str());
    platform::ShowMessage("错误", text);
    return false;
}

bool ClosedMarket::Replace(const std::string& path, std::string_view content, int writeKind) const {
    const MSectionLock hold(HistoryFileLock);
    if (!files.AreOurs()) return false;
    return files.CheckWholeWrite(writeKind, path, platform::ReplaceFile(path, content), content.size());
}

bool ClosedMarket::ForEach(const Walk& walk, const std::function<bool(int)>& work) const {
    const int first = walk.over == Walk::kStocks ? layout.indexCount : 0;
    const int count = (walk.over == Walk::kIndexes ? layout.indexCount : layout.Count()) - first;
    for (int i = 0; i < count; ++i) {
        if (!Step(walk.marker + i)) return false;
        if (walk.shows == Walk::kCount) ShowStateText(common::Format("%s %d/%d", walk.title, i + 1, count));
        if (walk.shows == Walk::kCodeAndCount)
            ShowStateText(
                common::Format("%s(%s) %d/%d", walk.title, day.Snapshot(first + i).code, i + 1, count));
        {
            const MSectionLock hold(HistoryFileLock);
            context_.pacing.BeginWork();
            if (!work(first + i)) return false;
        }
        if (walk.pauses) context_.pacing.Yield(kPauseMillis);
    }
    return true;
}

}  // namespace transcoder
