#include "terminal/quotes/panels/futures_panel.h"

#include "terminal/core/base/numbers.h"
#include "terminal/core/draw/number_text.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/panels/quote_cells.h"
#include "terminal/quotes/panels/quote_row_block.h"

namespace terminal {
namespace {

using namespace cells;

constexpr int kAskY = 29;
constexpr int kBidY = 47;
constexpr int kRules[] = {64, 117};
// How the open interest moved since it was last drawn.
constexpr Point kMoveAt = RightColumn(66);
constexpr RowBlock kPriceBlock{.page = RowPage::kPrices, .y = 155, .step = 18};

void DrawInterestSince(const CellScene& scene, Point at, int32_t earlier) {
    const int32_t growth = Truncated(static_cast<double>(OpenInterest(scene.slot)) - earlier);
    scene.paint.DrawVolumeSigned(at, Font::k16, growth, scene.stock, false);
}

// The book is in lots already.
void DrawOrderDifferenceCell(const CellScene& scene, Point at) {
    const int32_t lots =
        Truncated(static_cast<double>(scene.slot.bids[0].volume) - scene.slot.asks[0].volume);
    scene.paint.DrawFontText(at, VolumeSignedText(lots, 1, false, scene.stock, NumberFormat::kPlain),
                             Font::k16, ColourOfSign(lots));
}

constexpr Cell kInterestGrowth{
    "仓差", [](const CellScene& s, Point at) { DrawInterestSince(s, at, OpeningInterest(s.slot)); }};
constexpr Cell kOrderDifference{"委差", DrawOrderDifferenceCell};

constexpr CellPlace kPlaces[] = {
    {kSettlement, LeftColumn(66)},
    {kOpened, LeftColumn(83)},
    {kClosed, RightColumn(83)},
    {kOpenInterest, LeftColumn(100)},
    {kInterestGrowth, RightColumn(100)},
    {kLast, LeftColumn(119)},
    {kAverage, RightColumn(119)},
    {kLastChange, LeftColumn(137)},
    {kPreviousSettlement, RightColumn(137)},
    {kOrderRatio, LeftColumn(209)},
    {kVolumeRatio, RightColumn(209)},
    {kAmount, LeftColumn(227)},
    {kLimitUp, RightColumn(227)},
    {kOrderDifference, LeftColumn(245)},
    {kLimitDown, RightColumn(245)},
};

void DrawGround(const CellScene& scene) {
    BeginUpperPanel(scene.terminal, scene.stock);
    for (const int y : kRules) DrawPanelRule(scene.paint, y);
    scene.DrawLabel(LeftColumn(kAskY), "卖出");
    scene.DrawLabel(LeftColumn(kBidY), "买入");
    scene.DrawLabel(kMoveAt, "开平");
    scene.DrawLabels(kPlaces);
    DrawQuoteRowLabels(scene.terminal, scene.stock, kPriceBlock);
}

}  // namespace

void FuturesPanel::DrawFuturesPanel(const PanelCommand& command, StockRef stock) {
    if (!terminal_.tables.IsNews(stock) && !command.IsFull()) return;

    const CellScene scene(terminal_, stock);
    if (command.IsFull()) {
        DrawGround(scene);
        shownInterest_ = OpenInterest(scene.slot);
    }
    scene.DrawBookRow(kAskY, scene.slot.asks[0]);
    scene.DrawBookRow(kBidY, scene.slot.bids[0]);
    DrawInterestSince(scene, {kMoveAt.x + kValueOffset, kMoveAt.y}, shownInterest_);
    shownInterest_ = OpenInterest(scene.slot);
    scene.DrawValues(kPlaces);
    DrawQuoteRowBlock(terminal_, stock, kPriceBlock);
}

}  // namespace terminal
