// The real-time screen: one security's trend with its panels, and the keys that lead through its list, its
// pictures and its earlier days.
#pragma once

#include "terminal/charts/trend_walk.h"
#include "terminal/charts/turned_list.h"
#include "terminal/quotes/panels/side_panels.h"

namespace terminal {

class RealtimeScreen : public Page {
public:
    RealtimeScreen(Terminal& terminal, SidePanels& panels);

    void Enter(Entry entry) override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Turn(Step::kForward); }
    void Draw(Due due) override;

private:
    void Turn(Step step);
    void HandleCommand(std::string_view typed);
    void HandlePlus(std::string_view code);
    void SwitchPicture(Step step);

    Terminal& terminal_;
    ScreenContext& context_;
    SidePanels& panels_;

    // Who has chosen no other picture sees each security in the one that suits its market.
    bool isUsualPicture_ = false;
    TurnedList list_{terminal_};
    TrendWalk trend_{terminal_};
};

}  // namespace terminal
