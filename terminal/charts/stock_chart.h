// The chart of a security, with its panels and the modes of its ex-rights days.
#pragma once

#include "terminal/charts/chart_screen.h"
#include "terminal/core/menus/list_dialogs.h"

namespace terminal {

class StockChart : public ChartScreen {
public:
    StockChart(Terminal& terminal, SharedCharts& shared)
        : ChartScreen(terminal, shared), panels_(shared.panels) {}

    void Enter(Entry entry) override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;

private:
    void OpenRealtime() override;
    void DrawBeside(PanelCommand& command) override { panels_.Draw(command, context_.stock); }
    void TurnExRights();

    SidePanels& panels_;
    ExRightsChooser exRightsChooser_{terminal_};
};

}  // namespace terminal
