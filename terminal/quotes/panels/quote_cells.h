// The cells of the quote panels. Each is a label with the value that belongs to it, and some give way to
// another for certain kinds of securities. A panel is a table of places for them.
#pragma once

#include <span>

#include "terminal/core/draw/painter.h"

namespace terminal {

struct CellScene;
struct Terminal;

constexpr Rect kUpperPanel{455, 2, 637, 262};

// A cell of the quote panel and the right-hand box: a label of two characters, and the value behind it.
constexpr int kValueOffset = 32;
constexpr int kValueCells = 7;
constexpr Point LeftColumn(int y) { return {457, y}; }
constexpr Point RightColumn(int y) { return {547, y}; }

struct Cell {
    std::string_view label;
    void (*draw)(const CellScene& scene, Point at);
    // Gives the cell that stands in its place for this security, if there is one.
    const Cell* (*replacement)(StockRef stock) = nullptr;
};

struct CellPlace {
    const Cell& cell;
    // Of the label, and from there to the value.
    Point at;
    int valueOffset = kValueOffset;
    // Where a panel has other words for the same thing.
    std::string_view label = {};
};

// A security as one pass shows it.
struct CellScene {
    // With the day and the reference that its own record gives.
    CellScene(Terminal& itsTerminal, StockRef itsStock);

    // Labels need a cleared ground.
    void DrawLabel(Point at, std::string_view label) const;
    void DrawLabels(std::span<const CellPlace> places) const;
    void DrawValues(std::span<const CellPlace> places) const;
    void Draw(std::span<const CellPlace> places, bool withLabels) const;

    // Against the reference.
    void DrawPrice(Point at, int32_t price, NumberFormat format = NumberFormat::kPlain) const;
    void DrawChange(Point at, int32_t price) const;
    // Packed, in shares.
    void DrawVolume(Point at, uint32_t volume) const;
    // The price in the left column and the lots in the right one.
    void DrawBookRow(int y, Level level) const;
    // The day's last price and volume; during an auction those that it would come to.
    Level Shown() const;

    Terminal& terminal;
    Painter& paint;
    const QuoteTables& tables;
    const StockRef stock;
    const Quote& quote;
    const QuoteSlot& slot;
    int32_t reference;
    // The figures that the data service can tell too. In the record's own day those that it alone knows are
    // empty.
    QuoteEx day;
};

// Clears the area, and draws the name and the code at its top, and the panels' hint.
void BeginQuotePanel(Terminal& terminal, StockRef stock, Rect area);
// Begins the panel at the top right, with its frame, which is open below.
void BeginUpperPanel(Terminal& terminal, StockRef stock);
// Up to the right edge of the panels.
void DrawPanelRule(Painter& paint, int y, int left = kUpperPanel.left);

namespace cells {

extern const Cell kLast, kOpen, kHigh, kLow, kAverage, kLimitUp, kLimitDown;
// The last one follows only trades, the others also the price of an auction.
extern const Cell kChange, kPercent, kLastChange;
extern const Cell kTotalVolume, kCurrentVolume, kAmount, kVolumeRatio, kOrderRatio;
// These give way to the figures of bonds, funds and futures.
extern const Cell kTurnover, kEarningsRatio, kBookRatio;
extern const Cell kValuation;
// Of futures.
extern const Cell kSettlement, kPreviousSettlement, kOpenInterest, kOpeningInterest, kOpened, kClosed;
// Of the members of an index. Their ratio has no label, it stands beside their difference.
extern const Cell kMemberBids, kMemberAsks, kMemberDifference, kMemberRatio;

}  // namespace cells
}  // namespace terminal
