#include "transcoder/app/engine/engine_timer.h"

#include <utility>

#include "platform/clock.h"
#include "transcoder/app/engine/data_proc.h"

namespace transcoder {

namespace {

using common::kMinuteMillis;

constexpr int kBeatMillis = 50;
constexpr int kMonitorMillis = 1000;
constexpr int kAlarmMillis = 500;

void ClearCounts(TrafficStats& stats) {
    stats.minutes = stats.infoRecords = stats.notices = 0;
    stats.packetsSent = stats.packetErrors = stats.fileWrites = stats.fileWriteErrors = 0;
    stats.bytesWritten = 0;
}

}  // namespace

EngineTimer::EngineTimer(CDataEngine& engine)
    : engine_(engine),
      date_(platform::WallTime().Date8()),
      minuteEndsAt_(platform::PacedMillis() + kMinuteMillis) {}

void EngineTimer::Start() {
    monitor_.Start("MonitorThread", [this] { MonitorThread(); });
    timer_.Start("Timer", [this] { TimerThread(); });
}

void EngineTimer::Stop() {
    timer_.End();
    monitor_.Stop();
}

void EngineTimer::MonitorThread() {
    do {
        monitor_.CheckPoint();
        MThread::CheckThreads([](const char* text) { WriteLog(kLogWarning, text); });
    } while (platform::SleepReal(kMonitorMillis));
}

void EngineTimer::TimerThread() {
    StartMarkets();
    if (!platform::Sleep(kBeatMillis)) return;
    if (engine_.broadcast.MDXMODE != WorkMode::kSingle) engine_.listener.Open();
    while (!platform::StopRequested()) {
        timer_.CheckPoint();
        Beat();
    }
}

void EngineTimer::StartMarkets() {
    // Before the markets run: they take the file away while they make a new day, and that must last, also
    // when Shanghai runs in another transcoder, or when the program ended in the middle of it.
    if (MarketLock lock(engine_, kShanghai); lock.Take()) {
        if (engine_.mdxInfo.Exists())
            engine_.mdxInfo.Write();
        else
            engine_.mdxInfo.Owe();
    }
    for (int market = 0; market < engine_.settings.MarketCount(); ++market) {
        engine_.SetMarketStatus(market + 1, common::Format("初始化数据处理逻辑[%d]", market + 1));
        if (!platform::Sleep(kBeatMillis)) return;
        if (!engine_.GetDataProc(market)->Start())
            WriteLogFormat(kLogError, "[%s]市场线程启动失败", NamesOf(market).name);
    }
}

void EngineTimer::Beat() {
    platform::Sleep(kBeatMillis);
    for (; platform::PacedMillis() >= minuteEndsAt_; minuteEndsAt_ += kMinuteMillis) CountMinute();
    WatchSources();
}

void EngineTimer::CountMinute() {
    TrafficStats& stats = engine_.state.g_TrafficStats;
    if (const int today = platform::WallTime().Date8(); std::exchange(date_, today) != today)
        ClearCounts(stats);
    ++stats.minutes;
}

void EngineTimer::WatchSources() {
    std::string text;
    for (int market = 0; market < engine_.settings.MarketCount(); ++market) {
        if (engine_.GetMarket(market)->state == MarketState::kTrading)
            text += engine_.drivers.NotReadyText(market);
    }
    if (text.empty()) {
        if (std::exchange(isAlarmShown_, false)) engine_.window.HideAlarm();
    } else if (engine_.EnableBeepWarn) {
        isAlarmShown_ = true;
        engine_.window.ShowAlarm(text);
        platform::SleepReal(kAlarmMillis);
    }
}

}  // namespace transcoder
