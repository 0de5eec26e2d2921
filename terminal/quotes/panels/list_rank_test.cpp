#include "terminal/quotes/panels/list_rank.h"

#include "terminal/quotes/test_scene.h"

namespace terminal {
namespace {

class ListRankTest : public TerminalTest {};

TEST_F(ListRankTest, RanksByChangeAmongThoseThatTraded) {
    constexpr struct {
        StockRef stock;
        int32_t last;
        int rank;
    } kCases[] = {{kBank, 10300, 1},
                  {kDollarShare, 10300, 1},
                  {kShenzhenBank, 10100, 3},
                  {kWine, 9900, 4},
                  {kSample, 0, 0}};
    for (const auto& [stock, last, rank] : kCases) tables.ChangeSlot(stock)->last = last;
    for (const auto& [stock, last, rank] : kCases) {
        const ListRank found = RankInList(terminal, stock, kMainlandList);
        EXPECT_EQ(found.rank, rank) << tables.QuoteOf(stock).code;
        EXPECT_EQ(found.rising, 3);
    }
    EXPECT_EQ(RankInList(terminal, kBank, kEmptyList).rank, 0);
}

}  // namespace
}  // namespace terminal
