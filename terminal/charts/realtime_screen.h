// The real-time screen: one security's trend with its panels, and the keys that lead through its list, its
// pictures and its earlier days. One object lives for the run, and with it what the panels remember.
#pragma once

#include "terminal/charts/realtime_pictures.h"
#include "terminal/charts/stock_choice.h"
#include "terminal/quotes/panels/five_level_panel.h"
#include "terminal/quotes/panels/futures_panel.h"
#include "terminal/quotes/panels/right_quote_box.h"
#include "terminal/quotes/panels/ten_level_panel.h"
#include "terminal/quotes/panels/trade_panels.h"
#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

class RealtimeScreen {
public:
    explicit RealtimeScreen(Terminal& terminal);

    void RunRealtimeScreen();

private:
    void SetUp();
    void Leave();

    void HandleRealtimeKeys(PanelCommand& command);
    void HandleKey(Key key, PanelCommand& command);
    void HandleTypedCommand(PanelCommand& command);
    void HandleUpDown(Step step, PanelCommand& command);
    void HandlePlus(PanelCommand& command);
    void OpenChart();
    void SwitchPicture(Step step);
    void TurnPage(Step step, PanelCommand& command);
    void Overlay(std::optional<StockRef> index);
    void ShowDays(TrendDays days);
    bool HasOlderDay() const;
    bool ShowsSectors() const { return panels_ == PanelSet::kFiveLevels && boxView_ == BoxView::kSectors; }

    void Draw(PanelCommand& command);
    void DrawTrend(PanelCommand& command);
    void DrawFiveLevels(PanelCommand& command, bool isBoxFree);
    void DrawTenLevels(PanelCommand& command, bool isBoxFree);

    Terminal& terminal_;
    ScreenContext& context_;
    StockChoice choice_{terminal_};
    bool isRunning_ = false;

    std::vector<StockRef> stocks_;
    int position_ = 0;
    IntervalTimer pageTimer_;
    TrendDays days_;
    PanelSet panels_ = PanelSet::kFiveLevels;
    BoxView boxView_ = BoxView::kTicks;
    // The page shows something else than it should.
    bool isPageDue_ = false;
    // In the last pass: a pop-up lay over the page; nothing had the place of the right-hand box.
    bool wasCovered_ = false;
    bool wasBoxFree_ = true;

    TrendPicture trend_{terminal_, {}};
    RightQuoteBox box_{terminal_};
    FiveLevelPanel fiveLevels_{terminal_};
    FuturesPanel futures_{terminal_};
    TenLevelPanel tenLevels_{terminal_};
    TradeTicksPanel ticks_{terminal_};
    OrderQueuePanel queues_{terminal_};
};

}  // namespace terminal
