// The chart of an index, and beside it the figures of its market.
#pragma once

#include "terminal/charts/chart_screen.h"
#include "terminal/quotes/panels/index_box.h"

namespace terminal {

class IndexChart : public ChartScreen {
public:
    using ChartScreen::ChartScreen;

    void Enter(Entry entry) override;

private:
    void OpenRealtime() override;
    void DrawBeside(PanelCommand& command) override;

    IndexBox box_{terminal_};
};

}  // namespace terminal
