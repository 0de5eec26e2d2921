// A ranking of a category's securities, or its unusual movers: the columns of the quote pages, and behind
// them the ranked figure.
#pragma once

#include "terminal/info/viewer/news_flags.h"
#include "terminal/quotes/pages/live_list.h"
#include "terminal/quotes/pages/rankings.h"

namespace terminal {

class RankingList : public LiveList {
public:
    explicit RankingList(Terminal& terminal) : LiveList(terminal) {}

    void Enter(Entry entry) override;
    void ReadAgain() override;

private:
    void Act(const ListKeyActions& actions) override;
    void DrawHead() override;
    void DrawPage() override;
    void DrawRow(int position, int y) override;
    std::optional<StockRef> StockOf(int position) const override { return stocks_[position]; }
    bool SortAgain() override;

    std::vector<StockRef> RankedStocks() const;

    // Of the window's code.
    const Ranking* ranking_ = nullptr;
    NewsFlags newsFlags_;
    std::vector<StockRef> stocks_;
};

}  // namespace terminal
