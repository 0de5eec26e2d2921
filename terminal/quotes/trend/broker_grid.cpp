#include "terminal/quotes/trend/broker_grid.h"

#include <cstring>
#include <utility>

#include "common/text.h"
#include "terminal/core/tables/trends.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kSides = 2;
constexpr int kRows = 8;
constexpr int kCellsOfSide = 5 * kRows;
constexpr int kCellCount = kSides * kCellsOfSide;

constexpr int kSideWidth = 216;
constexpr int kColumnWidth = 41;
constexpr int kRowHeight = 12;

// The places are those of the bids; the asks have theirs one side's width further.
constexpr int kSideLeft = 21;
constexpr int kPriceLabelX = 23;
constexpr int kPriceX = 71;
constexpr Rect kNameBox{140, 322, 236, 337};
constexpr Rect kCellArea{22, 339, 236, 440};
constexpr Point kFirstCell{31, 344};

// Below the picture's volumes.
constexpr int kBoxTop = 10;
constexpr int kHeadTop = 12;
constexpr int kHeadBottom = 28;

Rect OfSide(int side, Rect area) {
    return {area.left + kSideWidth * side, area.top, area.right + kSideWidth * side, area.bottom};
}

int SideOf(int cell) { return cell / kCellsOfSide; }

Point PlaceOf(int cell) {
    return {kFirstCell.x + kSideWidth * SideOf(cell) + kColumnWidth * (cell % kCellsOfSide / kRows),
            kFirstCell.y + kRowHeight * (cell % kRows)};
}

// Each side has one byte in front of its cells.
std::vector<int16_t> CellsOf(const common::BrokerQueues& record) {
    static_assert(sizeof(record.queues[0]) == 1 + kCellsOfSide * sizeof(int16_t));
    std::vector<int16_t> cells(kCellCount);
    for (int side = 0; side < kSides; ++side)
        std::memcpy(&cells[side * kCellsOfSide], &record.queues[side][1], kCellsOfSide * sizeof(int16_t));
    return cells;
}

void DrawCell(Painter& paint, int cell, int value) {
    Point at = PlaceOf(cell);
    if (value > 0) {
        paint.DrawFontText(at, common::Format("%04d", value), Font::k8, Colour::kIndicatorScale);
        return;
    }
    if (value < 0) paint.DrawFontText(at, SideOf(cell) == 0 ? "-" : "+", Font::k8, Colour::kTableHead);
    at.x += CellWidth(Font::k8);
    paint.DrawFontText(at, value < 0 ? common::Format("%ds", -value) : "--", Font::k8,
                       value < 0 ? Colour::kTableHead : Colour::kIndicatorScale);
}

void DrawGridCellFrame(Painter& paint, int cell, bool highlighted) {
    const Point at = PlaceOf(cell);
    paint.Outline({at.x - 3, at.y - 3, at.x + 33, at.y + 9},
                  highlighted ? Colour::kTitle : Colour::kBackground);
}

}  // namespace

void BrokerGrid::DrawFrame(const TrendLayout& layout) {
    constexpr const char* kPriceLabels[kSides] = {"买入价", "卖出价"};
    Painter& paint = terminal_.paint;
    const Rect box{2, layout.volumeBottom + kBoxTop, layout.frame.right + 57, 441};
    const int headBottom = layout.volumeBottom + kHeadBottom;
    paint.Outline(box, Colour::kGrid);
    paint.Line({box.left, headBottom}, {box.right, headBottom}, Colour::kGrid);
    for (int side = 0; side < kSides; ++side) {
        const int shift = kSideWidth * side;
        paint.Line({kSideLeft + shift, box.top}, {kSideLeft + shift, box.bottom}, Colour::kGrid);
        paint.DrawFontText({kPriceLabelX + shift, layout.volumeBottom + kHeadTop}, kPriceLabels[side],
                           Font::k16, Colour::kCaption);
    }
    Point at{4, 342};
    for (const char* character : {"经", "纪", "排", "位"}) {
        paint.DrawFontText(at, character, Font::k16, Colour::kCaption);
        at.y += 20;
    }
}

void BrokerGrid::DrawQueues(const TrendLayout& layout, StockRef stock) {
    Painter& paint = terminal_.paint;
    const QuoteSlot& slot = terminal_.tables.Slot(stock);
    for (int side = 0; side < kSides; ++side)
        paint.DrawPrice({kPriceX + kSideWidth * side, layout.volumeBottom + kHeadTop}, Font::k16,
                        (side == 0 ? slot.bids : slot.asks)[0].price, slot.prevClose,
                        terminal_.tables.Category(stock).priceUnit, stock);

    if (!std::exchange(stock_, stock).IsSameAs(stock)) cells_.clear();
    if (const auto record = ReadHkBrokerRecord(stock)) cells_ = CellsOf(*record);
    for (int side = 0; side < kSides; ++side) paint.ClearRect(OfSide(side, kCellArea));
    for (int cell = 0; cell < std::ssize(cells_); ++cell) DrawCell(paint, cell, cells_[cell]);
    DrawSelection();
}

void BrokerGrid::MoveSelection(Step step) {
    if (step == Step::kNone || cells_.empty()) return;
    DrawGridCellFrame(terminal_.paint, selected_, false);
    selected_ = Stepped(selected_, step, kCellCount);
    DrawSelection();
}

void BrokerGrid::DrawSelection() {
    Painter& paint = terminal_.paint;
    for (int side = 0; side < kSides; ++side) paint.ClearRect(OfSide(side, kNameBox));
    if (cells_.empty()) return;
    DrawGridCellFrame(paint, selected_, true);
    if (cells_[selected_] <= 0) return;
    const Rect box = OfSide(SideOf(selected_), kNameBox);
    paint.DrawFontText({box.left, box.top}, BrokerName(cells_[selected_]), Font::k16, Colour::kPrompt);
}

std::string_view BrokerGrid::BrokerName(int number) {
    if (brokers_.empty()) brokers_ = LoadHkBrokers();
    for (const HkBroker& broker : brokers_)
        if (number >= broker.first && number <= broker.last) return broker.name;
    return {};
}

}  // namespace terminal
