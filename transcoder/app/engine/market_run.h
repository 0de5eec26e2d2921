// What the steps of a market's day work with. For the market's thread.
#pragma once

#include "transcoder/app/engine/data_engine.h"
#include "transcoder/app/engine/market_lock.h"
#include "transcoder/base/log.h"

namespace transcoder {

// How far a market has come.
enum class MarketStage {
    kStandby,
    kHoliday,
    // Another transcoder has the market, or is to have it.
    kElsewhere,
    // Its sources are awaited.
    kOpening,
    kInitialising,
    kTrading,
    kClosing,
    kClosed,
};

struct MarketRun {
    CDataEngine& engine;
    CMarketData& data;
    // Whoever changes the market's files holds it.
    MarketLock& lock;
    const int market;
    const char* const name = NamesOf(market).name;

    // Tells everybody: the market's data, its partners and the terminals, and the operator.
    void Enter(MarketStage stage) const;

    // Beats the heartbeat; the watchdog tells the number when the thread stalls. False on a stop request.
    bool Progress(int step) const { return data.GetPacing().Step(step); }
    void Pause(int millis) const { data.GetPacing().Pause(millis); }
    // Details of the stage.
    void ShowState(std::string_view text) const { engine.SetMarketStatus(market + 1, text); }
    // From now on the status page doesn't show the market's quotes as they come.
    void ClearReady() const { engine.state.g_bMarketReady[market] = false; }
    // With CacheTick: writes the ticks that have waited too long.
    void FlushOldTicks() const {
        if (!engine.settings.CacheTick) return;
        const common::RealtimeLayout layout = data.GetDay()->layout;
        for (int i = layout.indexCount; i < layout.Count(); ++i) data.FlushOldTicks(i);
    }
};

}  // namespace transcoder
