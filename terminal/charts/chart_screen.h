// A chart as a screen: the keys that lead through its list, its periods and indicators and along its bars.
// The charts of securities and of indexes differ in their lists and in what stands beside them.
#pragma once

#include "terminal/charts/drawing_ground.h"
#include "terminal/charts/parameter_editor.h"
#include "terminal/charts/turned_list.h"
#include "terminal/quotes/panels/index_box.h"
#include "terminal/quotes/panels/side_panels.h"

namespace terminal {

// What the screens of one security or index have in common. The panels keep the page that they were turned
// to, and the index box the counts that it showed last.
struct SharedCharts {
    explicit SharedCharts(Terminal& terminal) : panels(terminal), indexBox(terminal) {}

    ChartChoice choice;
    DrawingGround ground;
    SidePanels panels;
    IndexBox indexBox;
};

class ChartScreen : public Page {
public:
    ChartScreen(Terminal& terminal, SharedCharts& shared);

    void Enter(Entry entry) override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { list_.Turn(Step::kForward); }
    void Draw(Due due) override;

protected:
    bool ShowsCursor() const { return chart_.ShowsCursor(); }
    virtual void OpenRealtime() = 0;
    virtual void DrawBeside(PanelCommand& command) = 0;

    Terminal& terminal_;
    ScreenContext& context_;
    ChartChoice& choice_;
    TurnedList list_{terminal_};
    // What the keys of this pass ask of the panels.
    PanelCommand command_;

private:
    void HandleCommand(std::string_view typed);
    void HandleEnter();
    void HandlePlus(std::string_view code);
    void OverlayMarket();
    void TurnIndicator(Step step);
    void ShowIndicator(int indicator);
    void ShowPeriod(int period);
    ScreenCode CodeOfChoice() const;
    void TurnMeasure();
    void DrawLines();

    DrawingGround& ground_;
    Chart chart_{terminal_};
    ParameterEditor editor_{terminal_};
};

}  // namespace terminal
