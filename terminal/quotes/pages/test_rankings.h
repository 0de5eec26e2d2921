// For tests: a terminal with the rankings and an empty real-time screen.
#pragma once

#include "terminal/quotes/pages/ranking_list.h"
#include "terminal/quotes/pages/ranking_overview.h"
#include "terminal/quotes/pages/test_figure_list.h"

namespace terminal {

class RankingsTest : public FigureListTest {
protected:
    RankingsTest() {
        SetScreens({{ScreenId::kRanking, Make<RankingList>},
                    {ScreenId::kRankingOverview, Make<RankingOverview>},
                    {ScreenId::kRealtime, Make<EmptyPage>}});
        Start(kTopMenuCode);
    }

    // Shanghai's A shares become "N0" and those after it. The later one stands, the higher it has risen.
    void MakeShares(int count) {
        MakeMarket(tables, kShanghai,
                   {{"指数"}, {"上证Ａ股", NumberedSecurities(600000, count)}, {"上证Ｂ股"}});
        for (int i = 0; i < count; ++i) Trade(i, 10000 + 10 * i);
    }
    QuoteSlot& Trade(int index, int32_t price) {
        QuoteSlot& slot = *tables.ChangeSlot(kShanghai, index);
        slot.last = slot.high = slot.low = price;
        slot.changed = kAllChanged;
        return slot;
    }

    void Open(int item, int list = kFirstCategoryList) {
        Start(kTopMenuCode);
        JumpToList(terminal, MakeCode(kRankingGroup, item), list);
        Pass(kNoKey);
    }
    const std::string& Selected() { return tables.QuoteOf(context.stock).name; }
};

}  // namespace terminal
