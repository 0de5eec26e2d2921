#include "transcoder/market/market_opening.h"

#include <algorithm>

#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "transcoder/base/log.h"
#include "transcoder/market/files/file_failures.h"
#include "transcoder/market/files/info_file.h"
#include "transcoder/market/history/unworked_day.h"

namespace transcoder {

namespace {

// Whether files were set aside under this start of their paths, in a folder or, on a full disk, beside it.
bool IsTaken(const MarketContext& context, const std::string& start) {
    const auto isThere = [&](const std::string& path) {
        return MFile::Exists(start + "-" + std::string(platform::FileNamePart(path)));
    };
    return MFile::Exists(start + ".Que") || std::ranges::any_of(context.files.PathsToSetAside(), isThere);
}

// What the paths of files that are set aside begin with: a new folder, since what lies in one that is there
// may be the only copy too. On a full disk, which has no room for a folder, they get other names in their
// own.
std::string MakeQueueFolder(const MarketContext& context) {
    const int today = platform::WallTime().Date8();
    const int inFiles = ReadDateOfFiles(context.host.settings, context.market);
    const std::string day = common::Format("%s\\%08d", context.files.Folder().c_str(),
                                           inFiles > 0 && inFiles < today ? inFiles : today);
    std::string start = day;
    for (int number = 2; IsTaken(context, start); ++number)
        start = common::Format("%s-%d", day.c_str(), number);
    const std::string folder = start + ".Que\\";
    return CheckFile(context.market, "创建", folder, MFile::CreateDirTree(folder)) ? folder : start + "-";
}

// Nothing while the folder may not be searched.
std::optional<bool> IsThere(const std::string& path) {
    platform::FileInfo info;
    const Result result = platform::GetFileInfo(path, info);
    if (result == platform::kAccessDenied) return {};
    return !Failed(result);
}

std::optional<bool> HasFilesOfToday(const MarketContext& context) {
    for (const RealtimeFile file : {RealtimeFile::kNow, RealtimeFile::kTrend, RealtimeFile::kTick}) {
        const std::optional<bool> isThere = IsThere(context.files.PathOf(file));
        if (!isThere || !*isThere) return isThere;
    }
    // The date alone: files of today whose rest is damaged are to be set aside, not overwritten.
    return ReadDateOfFiles(context.host.settings, context.market) == context.clock.Date();
}

bool IsNoObstacle(const MarketContext& context, const char* action, const std::string& path, Result result) {
    return result == platform::kNotFound || CheckFile(context.market, action, path, result);
}

bool HasNoObstacle(const MarketContext& context) {
    const RealtimeFiles& files = context.files;
    const std::string deletedFirst[] = {files.PathOf(RealtimeFile::kTick),
                                        files.PathOf(RealtimeFile::kHkStatic),
                                        files.PathOf(kHkQuoteFileName)};
    for (const std::string& path : files.PathsToSetAside()) {
        if (std::ranges::count(deletedFirst, path) > 0) continue;
        platform::File file;
        if (!IsNoObstacle(context, "打开", path, file.Open(path, platform::Access::kReadWrite))) return false;
    }
    int date = 0;
    const Result result = ReadDateOfFiles(context.host.settings, context.market, date);
    if (result != platform::kIncomplete &&
        !IsNoObstacle(context, "读", files.PathOf(RealtimeFile::kInfo), result))
        return false;
    // Without a date nobody can tell whose trades they hold. Those that were only begun hold none.
    return date != 0 || !HasTrades(context);
}

}  // namespace

void StartClock(MarketContext& context) {
    const int64_t seconds = platform::WallSeconds();
    const common::CalendarTime now = common::TimeOfSeconds(seconds);
    const int minute = now.MinuteOfDay() - context.host.settings.DelayOf(context.market);
    context.host.state.tradingClock = seconds;
    context.clock.StartDay(now.Date8(), *context.categories, context.HGDELAYDATE);
    context.clock.SetMinute(static_cast<uint16_t>(std::max(minute, 0)));
}

std::optional<bool> CheckFullInit(MarketContext& context) {
    StartClock(context);
    if (context.host.state.g_bForceFullInit[context.market].exchange(false)) context.mustBeginAfresh = true;
    const std::string folder = context.files.Folder();
    const auto ask = [&]() -> std::optional<bool> {
        // Who opens the market makes all that somebody may have deleted. While that fails, the tree may not
        // be mounted yet.
        if (!MFile::Exists(folder) && Failed(MFile::CreateDirTree(folder))) return {};
        return HasFilesOfToday(context);
    };
    // Files that were missing may have come back since the last test, or from a partner that ran the market.
    const auto hasFiles = platform::AskServer(folder + "\\", ask).value_or(std::nullopt);
    if (!hasFiles) return {};
    context.needsFullInit = context.mustBeginAfresh || !*hasFiles;
    return context.needsFullInit;
}

std::optional<bool> CanReplaceFiles(const MarketContext& context) {
    return platform::AskServer(context.files.Folder() + "\\", [&] { return HasNoObstacle(context); });
}

bool AllocSpace(MarketContext& context) {
    const char* const name = context.names.name;
    int needed = context.host.state.stocksNeeded[context.market];
    common::InfoFile info;
    if (!CheckFullInit(context).value_or(true) && ReadInfoFile(context, info)) {
        const int inFiles = common::RealtimeLayout::Of(context.market, info).Count();
        if (needed < inFiles) {
            WriteLogFormat(kLogWarning, "[%s]市场实时数据商品总数[%d] 预分配商品空间大小[%d]", name, inFiles,
                           needed);
            needed = inFiles;
        }
    }

    const int capacity = context.day ? context.day->Capacity() : 0;
    // The market's files may have the securities in another order than a list that was made without them.
    if (context.day && context.day->date == 0 && context.day->layout.Count() > 0)
        if (const auto day = MarketDay::Make(context.market, capacity)) context.day.Publish(day);
    if (context.day && needed <= capacity) return true;
    WriteLogFormat(kLogWarning, "[%s]市场总商品原空间[%d], 需要空间[%d],重新分配", name, capacity, needed);
    const auto day = MarketDay::Make(context.market, needed);
    if (!day) return false;
    context.day.Publish(day);
    return true;
}

bool ClearContractFile(const MarketContext& context) {
    if (!context.needsFullInit || context.market == kHongKong) return true;
    const std::string path = context.files.ContractPath();
    const std::optional<Result> result = platform::AskServer(path, [&] { return MFile::Delete(path); });
    if (result && *result != platform::kNotFound && CheckFile(context.market, "删除", path, *result))
        WriteLogFormat(kLogSystem, "[%s]市场需要完全初始化,删除文件[%s]", context.names.name, path.c_str());
    return result.has_value();
}

bool BackupRealtimeFiles(MarketContext& context) {
    RealtimeFiles& files = context.files;
    files.CloseRealtimeFiles();
    const std::string folder = MakeQueueFolder(context);
    const uint32_t failures = platform::CountServerFailures();
    bool isWhole = true;
    bool hasMoved = false;
    for (const std::string& path : files.PathsToSetAside()) {
        const std::optional<bool> isThere = IsThere(path);
        if (!isThere) return false;
        if (!*isThere) continue;
        if (!files.AreOurs()) return false;
        const std::string copy = folder + std::string(platform::FileNamePart(path));
        isWhole = CheckFile(context.market, "备份", path, MFile::Rename(path, copy));
        if (!isWhole) break;
        hasMoved = true;
    }
    if (!hasMoved) MFile::RemoveDir(folder);
    // Else one that seemed to be missing may be there.
    return isWhole && platform::CountServerFailures() == failures;
}

}  // namespace transcoder
