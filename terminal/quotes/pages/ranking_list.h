// A ranking of a category's securities, with the columns of the quote pages and the ranked figure.
#pragma once

#include <vector>

#include "terminal/quotes/pages/live_list.h"
#include "terminal/quotes/pages/rankings.h"

namespace terminal {

class RankingList : public LiveList {
public:
    explicit RankingList(Terminal& terminal) : LiveList(terminal) {}

    void Enter(Entry entry) override;

private:
    void Act(const ListKeyActions& actions) override;
    void DrawHead() override;
    void DrawPage() override;
    void DrawRow(int position, int y) override;
    std::optional<StockRef> StockOf(int position) const override { return stocks_[position]; }
    bool SortAgain() override;

    const Ranking& Shown() const;

    std::vector<StockRef> stocks_;
};

}  // namespace terminal
