#include "terminal/quotes/pages/ranking_list.h"

#include "terminal/quotes/pages/test_figure_list.h"

namespace terminal {
namespace {

class RankingListTest : public FigureListTest {
protected:
    // Two pages: the later a share stands, the higher it has risen.
    RankingListTest() {
        terminal.dispatcher.SetScreens(
            {{ScreenId::kRanking, "", Make<RankingList>}, {ScreenId::kRealtime, "", Make<EmptyPage>}});
        MakeMarket(tables, kShanghai, {{"指数"}, {"上证Ａ股", NumberedSecurities(600000, 30)}});
        for (int i = 0; i < 30; ++i) Trade(i, 10000 + 10 * i);
        Start(kTopMenuCode);
        JumpToList(terminal, MakeCode(kRankingGroup, 1), kFirstCategoryList);
        Pass(kNoKey);
    }

    void Trade(int index, int32_t price) {
        QuoteSlot& slot = *tables.ChangeSlot(kShanghai, index);
        slot.prevClose = 10000;
        slot.last = price;
        slot.changed = kAllChanged;
    }
};

TEST_F(RankingListTest, RowsFollowTheirQuotesAndTheCursorItsStock) {
    EXPECT_EQ(Name(0), "N29");
    Press("Down Down");
    EXPECT_EQ(Name(2), "N27");
    Trade(27, 11000);
    Pass(kNoKey);
    EXPECT_EQ(Name(2), "N27");
    EXPECT_TRUE(Stands("+10.00", {584, 24 + 2 * 18}, Colour::kRise));

    EXPECT_TRUE(DrawsAfter(config.sortSeconds));
    EXPECT_EQ(Name(0), "N27");
    EXPECT_EQ(Boxed(), "[N27]");
    EXPECT_EQ(tables.QuoteOf(context.stock).name, "N27");
}

TEST_F(RankingListTest, EnterHandsItsOrderToTheRealtimeScreen) {
    Press("PgDn Down Enter");
    EXPECT_EQ(GroupOf(context.code), kRealtimeGroup);
    EXPECT_EQ(context.list, kNameMatchList);
    EXPECT_EQ(tables.QuoteOf(context.stock).name, "N5");
    EXPECT_EQ(tables.QuoteOf(terminal.lists.searchResults[0]).name, "N29");
    EXPECT_EQ(terminal.lists.searchResults.size(), 30);
    Press("Esc");
    EXPECT_EQ(context.list, kFirstCategoryList);
}

}  // namespace
}  // namespace terminal
