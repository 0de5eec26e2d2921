// How the members of a market's first index stand, in the bottom line: a bar of those that go up against
// those that go down, and below it a mark for each of the latest changes in their strength.
#pragma once

#include <vector>

#include "terminal/core/draw/painter.h"

namespace terminal {

class BalanceBar {
public:
    // Shanghai or Shenzhen.
    explicit BalanceBar(int market) : market_(market) {}

    // On a cleared picture. The next update fills it.
    void DrawBox(Painter& paint);
    // Takes the index's change of the bottom line, and draws if there is something new.
    void Update(Painter& paint, QuoteTables& tables);

private:
    Rect Box() const;
    void DrawMarks(Painter& paint) const;
    void DrawBars(Painter& paint, const common::IndexMembers& members) const;

    int market_;
    // The strength of rise less that of fall at the latest changes, the newest first.
    std::vector<int> balances_;
    bool isDue_ = false;
};

}  // namespace terminal
