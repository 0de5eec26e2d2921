#include "terminal/quotes/panels/five_level_panel.h"

#include "terminal/core/base/numbers.h"
#include "terminal/core/draw/number_text.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/panels/quote_cells.h"

namespace terminal {
namespace {

using namespace cells;

constexpr Font kFont = Font::k16;

// The order book, from its best levels outward.
constexpr int kBestAskY = 88;
constexpr int kBestBidY = 105;
constexpr int kLevelStep = 15;
constexpr std::string_view kAskLabels[] = {"卖一", "卖二", "卖三", "卖四", "卖五"};
constexpr std::string_view kBidLabels[] = {"买一", "买二", "买三", "买四", "买五"};
constexpr int kLevels = std::ssize(kAskLabels);
constexpr int kBookRules[] = {104, 181};

constexpr CellPlace kTradePlaces[] = {
    {kLast, LeftColumn(183)},
    {kAverage, RightColumn(183)},
    {kChange, LeftColumn(199)},
    {kTurnover, RightColumn(199)},
};
constexpr CellPlace kPositionPlaces[] = {
    {kOpenInterest, LeftColumn(183)},
    {kOpeningInterest, RightColumn(183)},
    {kOpened, LeftColumn(199)},
    {kClosed, RightColumn(199)},
};
constexpr int kRowBlockY = 215;

// The indexes of Shanghai's extra category have other securities in the place of the book.
constexpr int kUnlinkedMode = 3;
constexpr int kFirstLinkedY = 30;
constexpr int kLinkedStep = 18;
constexpr int kLinkedPriceX = 522;
constexpr int kLinkedBeforeTotals = 3;
// Brings a count, which has four cells, to the right edge of the other values.
constexpr int kCountOffset = 56;

void DrawTenThousands(const CellScene& scene, Point at, float amount) {
    scene.paint.DrawFontText(at, TenThousandsText(amount / 1e4, kValueCells), kFont, Colour::kAmount);
}

common::IndexMembers MembersOf(const CellScene& scene) { return scene.quote.record.index.members; }

void DrawUnchangedCell(const CellScene& scene, Point at) {
    const common::IndexMembers members = MembersOf(scene);
    scene.paint.DrawCountSigned(at, kFont, std::max(members.countCopy - members.rising - members.falling, 0),
                                0);
}

constexpr Cell kDayAmount{"总额",
                          [](const CellScene& s, Point at) { DrawTenThousands(s, at, s.quote.amount); }};
constexpr Cell kLastAmount{
    "现额", [](const CellScene& s, Point at) { DrawTenThousands(s, at, s.quote.record.lastAmount); }};
constexpr Cell kRising{
    "上涨", [](const CellScene& s, Point at) { s.paint.DrawCountSigned(at, kFont, MembersOf(s).rising, 1); }};
constexpr Cell kFalling{"下跌", [](const CellScene& s, Point at) {
                            s.paint.DrawCountSigned(at, kFont, MembersOf(s).falling, -1);
                        }};
constexpr Cell kUnchanged{"平盘", DrawUnchangedCell};
constexpr Cell kMembers{"总计", [](const CellScene& s, Point at) {
                            s.paint.DrawCountSigned(at, kFont, MembersOf(s).countCopy, 0);
                        }};
constexpr Cell kNoTurnover{"换手", [](const CellScene& s, Point at) { s.paint.DrawPercent(at, kFont, 0); }};

constexpr CellPlace kTotalsPlaces[] = {
    {kDayAmount, LeftColumn(85)},
    {kLastAmount, RightColumn(85)},
    {kMemberBids, LeftColumn(103)},
    {kMemberAsks, RightColumn(103)},
    {kMemberDifference, LeftColumn(121)},
    {kMemberRatio, RightColumn(121)},
    {kRising, LeftColumn(139), kCountOffset},
    {kFalling, RightColumn(139), kCountOffset},
    {kUnchanged, LeftColumn(157), kCountOffset},
    {kMembers, RightColumn(157), kCountOffset},
};
constexpr CellPlace kLinkedPlaces[] = {
    {kLast, LeftColumn(175)},          {kLastChange, RightColumn(175)}, {kPercent, LeftColumn(193)},
    {kOpen, RightColumn(193)},         {kTotalVolume, LeftColumn(211)}, {kHigh, RightColumn(211)},
    {kCurrentVolume, LeftColumn(229)}, {kLow, RightColumn(229)},        {kAmount, LeftColumn(247)},
    {kNoTurnover, RightColumn(247)},
};

// From the top down, so that no row cuts into the head of the next.
void DrawBook(const CellScene& scene, bool isFull) {
    const auto drawRow = [&](int y, std::string_view label, Level level) {
        if (isFull) scene.DrawLabel(LeftColumn(y), label);
        scene.DrawBookRow(y, level);
    };
    for (int i = kLevels - 1; i >= 0; --i)
        drawRow(kBestAskY - i * kLevelStep, kAskLabels[i], scene.slot.asks[i]);
    for (int i = 0; i < kLevels; ++i) drawRow(kBestBidY + i * kLevelStep, kBidLabels[i], scene.slot.bids[i]);
}

void DrawBookLayout(const CellScene& scene, RowPage page, bool isFull) {
    const bool showsPositions = scene.stock.market == kFutures && page == RowPage::kRatios;
    const RowBlock block{.page = page, .y = kRowBlockY};
    if (isFull) {
        for (const int y : kBookRules) DrawPanelRule(scene.paint, y);
        DrawQuoteRowLabels(scene.terminal, scene.stock, block);
    }
    DrawBook(scene, isFull);
    scene.Draw(showsPositions ? kPositionPlaces : kTradePlaces, isFull);
    DrawQuoteRowBlock(scene.terminal, scene.stock, block);
}

// With the decimals of the shown security.
void DrawLinkedRow(const CellScene& scene, int y, StockRef linked, bool isFull) {
    const Quote& quote = scene.tables.QuoteOf(linked);
    const int unit = scene.tables.Category(linked).priceUnit;
    if (isFull) scene.paint.DrawStockName(LeftColumn(y), linked, kFont, Colour::kCaption);
    scene.paint.DrawPrice({kLinkedPriceX, y}, kFont, quote.last, quote.prevClose, unit, scene.stock);
    scene.paint.DrawPriceChange({RightColumn(y).x + kValueOffset, y}, kFont, quote.last, quote.prevClose,
                                unit, scene.stock);
}

void DrawLinkedLayout(const CellScene& scene, const ExtraCategoryInfo& extra, bool isFull) {
    const bool hasTotals = extra.mode == ExtraCategoryInfo::kIndexFiguresMode;
    const int rows = hasTotals ? kLinkedBeforeTotals : static_cast<int>(extra.linked.size());
    for (int i = 0; i < rows; ++i)
        DrawLinkedRow(scene, kFirstLinkedY + i * kLinkedStep, extra.linked[i], isFull);
    if (isFull) DrawPanelRule(scene.paint, kFirstLinkedY + rows * kLinkedStep - 1);
    if (hasTotals) scene.Draw(kTotalsPlaces, isFull);
    scene.Draw(kLinkedPlaces, isFull);
}

}  // namespace

void FiveLevelPanel::DrawFiveLevelQuotePanel(PanelCommand& command, StockRef stock) {
    if (command.turnsPanelPage) {
        page_ = page_ == RowPage::kPrices ? RowPage::kRatios : RowPage::kPrices;
        command.level = DrawLevel::kFull;
    }
    if (!terminal_.tables.IsNews(stock) && !command.IsFull()) return;

    if (command.IsFull()) BeginUpperPanel(terminal_, stock);
    const CellScene scene(terminal_, stock);
    const ExtraCategoryInfo& extra = terminal_.tables.ExtraCategory();
    if (extra.Holds(stock) && extra.mode != kUnlinkedMode)
        DrawLinkedLayout(scene, extra, command.IsFull());
    else
        DrawBookLayout(scene, page_, command.IsFull());
}

}  // namespace terminal
