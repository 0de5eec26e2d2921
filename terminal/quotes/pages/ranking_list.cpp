#include "terminal/quotes/pages/ranking_list.h"

#include "terminal/core/menus/navigation.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/pages/quote_layouts.h"

namespace terminal {
namespace {

constexpr int kRankingHint = 8;
constexpr int kNameX = 6;
constexpr int kFigureX = 576;

}  // namespace

const Ranking& RankingList::Shown() const { return RankingOf(ItemOf(terminal_.context.code, 1)); }

void RankingList::Enter(Entry) {
    stocks_ = terminal_.lists.BuildStockList(terminal_.context.list);
    SortAgain();
    cursor_.SetCount(static_cast<int>(stocks_.size()));
    cursor_.MoveTo(0);
}

bool RankingList::SortAgain() {
    const Ranking& ranking = Shown();
    SortByKey(stocks_, ranking.order,
              [&](StockRef stock) { return ranking.figure(RankedStock(terminal_, stock)); });
    return true;
}

void RankingList::Act(const ListKeyActions& actions) {
    if (stocks_.empty()) return;
    if (actions.open) return OpenStock();
    ShowPage(actions.page);
    cursor_.StepRow(actions.row);
}

void RankingList::DrawHead() {
    terminal_.bottomLine.ShowHint(kRankingHint);
    DrawHeadLine();
}

void RankingList::DrawPage() {
    DrawNameColumn(terminal_, cursor_.CopyListPage(stocks_), kRows, kNameX, terminal_.context.list);
}

void RankingList::DrawRow(int position, int y) {
    const StockRef stock = stocks_[position];
    // Its background follows the quote.
    DrawNameCell(terminal_, stock, {kNameX, y}, kRows.font, terminal_.context.list);
    DrawQuoteCells(terminal_, QuoteLayoutOf(terminal_, LayoutIndex::kList, terminal_.context.list), stock,
                   position - cursor_.FirstOfPage());
    const RankedText figure = Shown().text(RankedStock(terminal_, stock));
    terminal_.paint.DrawFontText({kFigureX, y}, figure.text, kRows.font, figure.colour,
                                 QuoteBackground(IsQuoteMarked(terminal_.tables, stock)));
}

}  // namespace terminal
