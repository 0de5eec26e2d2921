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

void RestSources(const MarketRun& run) {
    run.ClearReady();
    run.engine.drivers.StopMarketDrivers(run.market, StopKind::kSuspend);
}

// False when the day work ended early.
bool WorkDay(const MarketRun& run) {
    CDataEngine& engine = run.engine;
    const EngineSettings& settings = engine.settings;
    run.Progress(kPreClose);
    run.data.state = MarketState::kClosing;
    if (!settings.DayWorkCheck) engine.drivers.FetchSzTables(run.market);
    if (!settings.DayWorkCheck || (run.market == kShanghai && settings.ShDrvMode == 0)) PreCloseMerge(run);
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

void LogUnfinished(const MarketRun& run) { WriteLogFormat(kLogError, "[%s]市场收盘处理未完成", run.name); }

void EnterStandby(const MarketRun& run) {
    // Without day work they are still open, and may have something cached.
    run.data.CloseRealtimeFiles();
    run.data.state = MarketState::kStandby;
    run.engine.sender.SetMarketFlag(run.market, MarketFlag::kStandby);
    run.data.StopIdxMsgRead();
    run.ShowState("闭市了");
}

}  // namespace

void CloseMarket(const MarketRun& run) {
    CDataEngine& engine = run.engine;
    WriteLogFormat(kLogSystem, "[%s]市场准备收盘", run.name);
    engine.window.ShowStatusText(common::Format("%s市场开始收盘", run.name));
    const bool redoes = ReadIntegerSetting(kSettingsFile, kMainSection, "REDAYWORK", 1) != 0;
    const bool isKept = !redoes && run.data.HasTodayDayLine();
    if (isKept) {
        WriteLogFormat(kLogWarning, "[%s]市场本日已收盘,无需重新做收盘处理", run.name);
        RestSources(run);
    }
    if (isKept || WorkDay(run)) {
        WriteLogFormat(kLogSystem, "[%s]市场收盘处理完成,市场转为待机状态", run.name);
        engine.window.ShowStatusText(common::Format("%s市场收盘处理完成", run.name));
    } else {
        LogUnfinished(run);
    }
    EnterStandby(run);
    engine.drivers.ResetBaseDrivers(run.market);
    engine.sender.BroadcastStatus();
}

void ForceClose(const MarketRun& run) {
    run.data.state = MarketState::kClosing;
    if (run.engine.settings.DayWorkCheck) {
        PreCloseApply(run);
    } else {
        run.engine.drivers.FetchSzTables(run.market);
        PreCloseMerge(run);
    }
    RestSources(run);
    run.data.WriteLastMinute();
    if (platform::StopRequested() || !run.data.DoDayWork(true)) LogUnfinished(run);
    EnterStandby(run);
}

}  // namespace transcoder
