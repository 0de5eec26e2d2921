// The chart of an index, and beside it the figures of its market.
#pragma once

#include "terminal/charts/chart_screen.h"

namespace terminal {

class IndexChart : public ChartScreen {
public:
    IndexChart(Terminal& terminal, SharedCharts& shared)
        : ChartScreen(terminal, shared), box_(shared.indexBox) {}

    void Enter(Entry entry) override;

private:
    void OpenRealtime() override;
    void DrawBeside(PanelCommand& command) override;

    IndexBox& box_;
};

}  // namespace terminal
