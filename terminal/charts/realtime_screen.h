// The real-time screen: one security's trend with its panels, and the keys that lead through its list, its
// pictures and its earlier days.
#pragma once

#include "terminal/charts/turned_list.h"
#include "terminal/core/menus/page.h"
#include "terminal/quotes/panels/side_panels.h"
#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

class RealtimeScreen : public Page {
public:
    explicit RealtimeScreen(Terminal& terminal);

    void Enter(Entry entry) override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { list_.Turn(Step::kForward); }
    void Draw(Due due) override;

private:
    void HandleCommand(std::string_view typed);
    void HandleUpDown(Step step);
    void HandlePlus(std::string_view code);
    void OpenChart();
    void SwitchPicture(Step step);
    void Overlay(std::optional<StockRef> index);
    void ShowDays(TrendDays days);
    bool HasOlderDay() const;

    Terminal& terminal_;
    ScreenContext& context_;

    TurnedList list_{terminal_};
    TrendDays days_;
    // What the keys of this pass ask of the picture and the panels.
    PanelCommand command_;

    TrendPicture trend_{terminal_, {}};
    SidePanels panels_{terminal_};
};

}  // namespace terminal
