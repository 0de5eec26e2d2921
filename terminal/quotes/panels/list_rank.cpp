#include "terminal/quotes/panels/list_rank.h"

#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"

namespace terminal {

ListRank RankInList(const Terminal& terminal, StockRef stock, int list) {
    const std::vector<StockRef> members = terminal.lists.BuildStockList(list);
    if (members.empty()) return {};
    const Quote& own = terminal.tables.QuoteOf(stock);
    const float ownChange = ChangeRatio(own);
    int rising = 0;
    int ahead = 0;
    for (const StockRef member : members) {
        const Quote& quote = terminal.tables.QuoteOf(member);
        rising += quote.last > quote.prevClose;
        ahead += quote.last != 0 && ChangeRatio(quote) > ownChange;
    }
    return {rising, own.last == 0 ? 0 : ahead + 1};
}

}  // namespace terminal
