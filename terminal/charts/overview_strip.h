// Indexes side by side on the market overview, each with a small trend.
#pragma once

#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

class OverviewStrip {
public:
    explicit OverviewStrip(Terminal& terminal) : terminal_(terminal) {}

    // Each takes effect with the next full draw, which has to follow.
    void Clear() { Show({}, {}); }
    // The market's indexes from this one on.
    void ShowMarket(StockRef first);
    // The user's, or without any the main ones of Shanghai and Shenzhen.
    void ShowDisplayList();
    // From a market's strip on, round through its indexes. Only Shenzhen has so many that they are turned.
    void Turn(Step step);

    void Draw(const PanelCommand& command);

private:
    void Show(std::vector<StockRef> indexes, const TrendLayout& layout);

    Terminal& terminal_;
    std::vector<StockRef> indexes_;
    std::vector<TrendPicture> pictures_;
};

}  // namespace terminal
