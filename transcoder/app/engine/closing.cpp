#include "transcoder/app/engine/closing.h"

#include "transcoder/base/ini_file.h"

namespace transcoder {

namespace {

enum Progress { kPreClose = 21, kPreClosed = 22, kWorked = 23 };

// Every security of the source, changed or not. False when it has no quotes.
bool TakeAll(const MarketRun& run, CQuoteDriver* source, bool (CMarketData::*take)(const QuoteRecord&)) {
    if (!source || !source->IsQuoteReady()) return false;
    QuoteRecord quote;
    for (int i = source->GetStockCount() - 1; i >= 0 && run.Progress(kPreClose); --i) {
        if (!source->TakeStock(i, quote) || quote.classCode == kNoSecurity) continue;
        (run.data.*take)(quote);
        ++run.engine.state.g_TrafficStats.infoRecords;
    }
    return true;
}

void PreCloseMerge(const MarketRun& run) {
    if (run.market != kHongKong)
        TakeAll(run, run.engine.SelectQuoteDriver(run.market), &CMarketData::MergeLevel2);
}

void PreCloseApply(const MarketRun& run) {
    if (run.market == kHongKong || run.engine.settings.DrvMode(run.market) != 1) return;
    if (TakeAll(run, run.engine.GetBaseDriver(run.market), &CMarketData::UpdateLevel2)) run.FlushOldTicks();
}

// In library mode the tables fetched at the close are taken too.
void TakeLastQuotes(const MarketRun& run) {
    const EngineSettings& settings = run.engine.settings;
    if (!settings.DayWorkCheck) run.engine.drivers.FetchSzTables(run.market);
    if (!settings.DayWorkCheck || settings.DrvMode(run.market) == 0) PreCloseMerge(run);
}

void RestSources(const MarketRun& run) {
    run.ClearReady();
    run.engine.drivers.StopMarketDrivers(run.market, StopKind::kSuspend);
}

// False when the day work ended early.
bool WorkDay(const MarketRun& run) {
    CDataEngine& engine = run.engine;
    run.Progress(kPreClose);
    run.data.state = MarketState::kClosing;
    TakeLastQuotes(run);
    RestSources(run);
    engine.sender.SetMarketFlag(run.market, MarketFlag::kClosing);
    WriteLogFormat(kLogSystem, "[%s]市场开始收盘预处理", run.name);
    PreCloseApply(run);
    run.data.WriteLastMinute();
    WriteLogFormat(kLogSystem, "[%s]市场收盘预处理完成", run.name);
    if (!run.Progress(kPreClosed)) return false;
    if (engine.options.g_bTestMode) return true;

    WriteLogFormat(kLogSystem, "[%s]市场开始收盘处理", run.name);
    const bool isDone = run.data.DoDayWork(true);
    run.Progress(kWorked);
    return isDone;
}

void EnterStandby(const MarketRun& run) {
    // Without day work they are still open, and may have something cached.
    run.data.CloseRealtimeFiles();
    run.lock.Release();
    run.data.state = MarketState::kStandby;
    run.engine.sender.SetMarketFlag(run.market, MarketFlag::kStandby);
    run.data.StopIdxMsgRead();
    run.ShowState("闭市了");
}

}  // namespace

void TellUnfinished(const MarketRun& run, const std::string& day, const std::string& failures) {
    // After a withdrawal or a stop request nothing has failed.
    const std::string reason = run.data.GetPacing().MustEnd() ? "中止" : failures;
    const std::string text = "市场" + day + "收盘处理未完成[" + reason + "]";
    WriteLogFormat(kLogError, "[%s]%s", run.name, text.c_str());
    run.engine.window.ShowStatusText(run.name + text);
    run.ShowState("收盘处理未完成");
}

bool CloseMarket(const MarketRun& run) {
    CDataEngine& engine = run.engine;
    WriteLogFormat(kLogSystem, "[%s]市场准备收盘", run.name);
    engine.window.ShowStatusText(common::Format("%s市场开始收盘", run.name));
    const bool redoes = ReadIntegerSetting(kSettingsFile, kMainSection, "REDAYWORK", 1) != 0;
    const bool isKept = !redoes && run.data.HasTodayDayLine();
    if (isKept) {
        WriteLogFormat(kLogWarning, "[%s]市场本日已收盘,无需重新做收盘处理", run.name);
        RestSources(run);
    }
    const bool isDone = isKept || WorkDay(run);
    if (isDone) {
        WriteLogFormat(kLogSystem, "[%s]市场收盘处理完成,市场转为待机状态", run.name);
        engine.window.ShowStatusText(common::Format("%s市场收盘处理完成", run.name));
    }
    EnterStandby(run);
    if (!isDone) TellUnfinished(run, "", run.data.DayWorkFailures());
    engine.drivers.ResetBaseDrivers(run.market);
    engine.sender.BroadcastStatus();
    return isDone;
}

// Its steps aren't WorkDay's: where the exchange's files are read, the day ends with the quotes of one source
// alone, the files with "DayWorkCheck" and else the selected one. WorkDay lets the files have the last word in
// both cases; to do so here would change the figures that the operator closes with.
bool ForceClose(const MarketRun& run) {
    // After the close, another transcoder may have opened it since.
    if (!run.lock.Take()) {
        run.data.state = MarketState::kStandby;
        return true;
    }
    run.data.state = MarketState::kClosing;
    TakeLastQuotes(run);
    if (run.engine.settings.DayWorkCheck) PreCloseApply(run);
    RestSources(run);
    run.data.WriteLastMinute();
    const bool isDone = !run.data.GetPacing().MustEnd() && run.data.DoDayWork(true);
    EnterStandby(run);
    if (!isDone) TellUnfinished(run, "", run.data.DayWorkFailures());
    return isDone;
}

}  // namespace transcoder
