// A trend picture that the user walks through: along its minutes, and back through the days before. A screen
// of one security or index hands it the keys.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

class TrendWalk {
public:
    explicit TrendWalk(Terminal& terminal) : terminal_(terminal) {}

    // Back to today, without an overlay.
    void Begin();
    // Only an index can lie over the picture, and only over today.
    void Overlay(std::optional<StockRef> index);

    // Takes the cursor away, and then the days before. False when there was neither.
    bool TakeEsc();
    // False for a key that means nothing to the picture.
    bool HandleKey(Key key);
    // What was typed in front of Enter: the cursor's switch, the chart, a key's number or a detour. Without
    // any, it leads to the news under the cursor or else to the chart.
    void HandleCommand(std::string_view typed);

    TrendPicture& Picture() { return picture_; }
    TrendDays Days() const { return days_; }
    // What the keys of this pass ask of the picture, and of the panels beside it.
    PanelCommand& Command() { return command_; }
    // Ends the pass.
    PanelCommand TakeCommand(Due due);

private:
    void ShowDays(TrendDays days);
    bool MoveCursor(CursorCommand command);
    void AddDay(Step step);
    bool HasOlderDay() const;

    Terminal& terminal_;
    TrendPicture picture_{terminal_, {}};
    TrendDays days_;
    PanelCommand command_;
};

}  // namespace terminal
