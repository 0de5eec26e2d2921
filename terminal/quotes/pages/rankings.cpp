#include "terminal/quotes/pages/rankings.h"

#include "terminal/core/draw/number_text.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kCells = 7;

double Rise(const RankedStock& ranked) {
    const int32_t price =
        ranked.quote.last != 0 ? ranked.quote.last : PriceAndVolumeShown(ranked.tables, ranked.stock).price;
    if (price == 0 || ranked.quote.prevClose == 0) return 0;
    return (1.0 * price - ranked.quote.prevClose) * 100 / ranked.quote.prevClose;
}

template <auto kFigure>
RankedText SignedPercent(const RankedStock& ranked) {
    const double percent = kFigure(ranked);
    return {DecimalText(percent, kCells, {.decimals = 2, .plus = true}), ColourOfSign(percent)};
}

constexpr Ranking kRankings[] = {{"涨幅", Rise, SignedPercent<Rise>}};

}  // namespace

RankedStock::RankedStock(const Terminal& terminal, StockRef itsStock)
    : tables(terminal.tables),
      config(terminal.settings.config),
      stock(itsStock),
      quote(tables.QuoteOf(stock)),
      slot(tables.Slot(stock)) {}

const Ranking& RankingOf(int item) {
    const size_t place = item - 1;
    return kRankings[place < std::size(kRankings) ? place : 0];
}

}  // namespace terminal
