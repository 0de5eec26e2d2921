// The market overview: an index's trend beside its market, several small trends, or the statistics of both
// exchanges. The installation's overview menus say what their items show.
#pragma once

#include "terminal/charts/overview_strip.h"
#include "terminal/charts/trend_walk.h"
#include "terminal/quotes/panels/index_box.h"

namespace terminal {

class MarketOverview : public Page {
public:
    MarketOverview(Terminal& terminal, IndexBox& box);

    void Enter(Entry entry) override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override;
    void Draw(Due due) override;

private:
    void ShowItem();
    void SwitchItem(Step step);
    void TurnIndex(Step step);
    void ToggleTurning();
    void ReadTurned();

    void DrawTrend(Due due);
    void DrawTitle();

    Terminal& terminal_;
    ScreenContext& context_;
    IndexBox& box_;

    // The kind of the item shown, as the menus have it.
    char kind_ = 0;
    // Only while an index is shown by itself.
    std::optional<TrendWalk> trend_;
    OverviewStrip strip_{terminal_};
    // The indexes that the page turns to by itself. Without any it goes on to the menu's next item.
    std::vector<StockRef> turned_;
};

}  // namespace terminal
