// The box in the lower right corner of the real-time and chart screens.
#pragma once

#include <optional>

#include "terminal/quotes/panel_command.h"
#include "terminal/quotes/panels/cdp_view.h"
#include "terminal/quotes/panels/sector_view.h"
#include "terminal/quotes/recent_alerts_box.h"
#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

struct Terminal;

enum class BoxView { kTicks, kSectors, kMainIndex, kRelatedIndex, kAlerts, kCdp, kOwnTrend, kChooser };

class RightQuoteBox {
public:
    explicit RightQuoteBox(Terminal& terminal);

    // Another stock or view needs a full command. A command that turns the box becomes a full one.
    void DrawRightQuoteBox(PanelCommand& command, StockRef stock, BoxView view);
    // The list of the selected sector, as of the last time that the sectors were shown.
    std::optional<int> ChosenList() const { return sectors_.ChosenList(); }

private:
    void DrawIndex(const PanelCommand& command, std::optional<StockRef> index);

    Terminal& terminal_;
    SectorView sectors_{terminal_};
    RecentAlertsBox alerts_{terminal_};
    CdpView cdp_{terminal_};
    TrendPicture picture_;
};

}  // namespace terminal
