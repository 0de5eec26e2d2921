#include "transcoder/market/history/day_work.h"

#include "transcoder/market/history/cdptbp.h"
#include "transcoder/market/history/daily_report.h"
#include "transcoder/market/history/day_backup.h"
#include "transcoder/market/history/history_wave.h"
#include "transcoder/market/history/line_file.h"
#include "transcoder/market/history/line_writers.h"

namespace transcoder {

namespace {

// The mark has no number under which its write is reported.
constexpr int kMarkWrite = 0;

// A file of the history that holds the trading date whose work is done.
std::string MarkPath(const ClosedMarket& market) { return market.HistoryPath("daywork"); }
std::string MarkText(const ClosedMarket& market) { return std::to_string(market.day.date) + "\r\n"; }

// False when it failed or the thread is asked to end.
template <class Step>
bool Run(const ClosedMarket& market, const char* text, Step step) {
    if (market.MustEnd()) return false;
    market.ShowStateText(text);
    return step(market);
}

bool WriteDay(const ClosedMarket& market, const DayWorkSwitches& switches) {
    bool isWhole =
        Run(market, "Start Day Line", [&](auto&) { return WriteDayLines(market, switches.ENABLE_DAY); });
    isWhole &= Run(market, "Start CDPTBP", WriteCdptbp);
    isWhole &= Run(market, "Start WriteToday", WriteToday);
    isWhole &= Run(market, "备份文件", BackupDayFiles);
    return isWhole;
}

bool WriteMinutes(const ClosedMarket& market) {
    bool isWhole = WriteFiveMinuteLines(market);
    if (market.host.settings.Keep1MinDays > 0) isWhole &= WriteOneMinuteLines(market);
    return isWhole;
}

}  // namespace

bool DoDayWork(const ClosedMarket& market, const DayWorkSwitches& switches, WeightedAverages& averages) {
    market.ShowStateText("Start Day work");
    MFile::Delete(MarkPath(market));
    bool isWhole = switches.ENABLE_DAY && WriteDay(market, switches);
    if (switches.ENABLE_MIN) isWhole &= Run(market, "Start Min Line", WriteMinutes);
    if (market.host.settings.EnableWriteHisWave && !Run(market, "Start History Wave", WriteHistoryWave))
        return false;
    if (market.MustEnd()) return false;
    isWhole &= averages.WriteWeightedAverages();
    isWhole &= !market.files.HasFailure(RealtimeFile::kNow);
    if (isWhole) market.Replace(MarkPath(market), MarkText(market), kMarkWrite);
    return true;
}

bool HasTodayDayLine(const ClosedMarket& market) {
    std::string mark;
    platform::ReadFile(MarkPath(market), mark);
    if (mark != MarkText(market) || market.layout.Count() == 0) return false;
    const platform::Path path = DayLineFolder(market).FileOf(market.day.Snapshot(0).Code());
    const MSectionLock hold(HistoryFileLock);
    DayLineRecord record;
    return LineFile(market.files, path, LineFile::Access::kRead).FindDayRecord(market.day.date, record);
}

}  // namespace transcoder
