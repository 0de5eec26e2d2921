#include "terminal/core/live/balance_bar.h"

#include <algorithm>
#include <utility>

namespace terminal {
namespace {

constexpr Rect kFirstBox{310, 461, 378, 470};
constexpr int kBoxStep = 70;
constexpr int kHalfWidth = (kFirstBox.right - kFirstBox.left) / 2;

// From the corner of the box.
constexpr Point kNewestMarkAt{56, 10};
constexpr size_t kHistoryLength = 8;

// One half of the bar.
struct Side {
    int direction;
    int members;
    int colour;
    // Members at their price limit, with orders on one side only.
    int oneSided;
    int oneSidedColour;
};

void DrawSide(Painter& paint, Rect inside, const Side& side, int total) {
    const int centre = (inside.left + inside.right) / 2;
    const auto fill = [&](int members, int colour) {
        // Counts that don't add up stay in the box.
        const int length = std::min(members * kHalfWidth / total, kHalfWidth - 1);
        if (length > 0)
            paint.Fill({centre + side.direction, inside.top, centre + side.direction * length, inside.bottom},
                       colour);
    };
    if (side.oneSided > 0) fill(side.members + side.oneSided, side.oneSidedColour);
    fill(side.members, side.colour);
}

}  // namespace

Rect BalanceBar::Box() const {
    const int shift = kBoxStep * market_;
    return {kFirstBox.left + shift, kFirstBox.top, kFirstBox.right + shift, kFirstBox.bottom};
}

void BalanceBar::DrawBox(Painter& paint) {
    paint.Outline(Box(), Colour::kFrame);
    isDue_ = true;
}

void BalanceBar::Update(Painter& paint, QuoteTables& tables) {
    if (!tables.IsEnabled(market_)) return;
    const StockRef index(market_, 0, 0);
    const bool hasChanged = tables.TakeChange(index, kBottomLineChange);
    if (!std::exchange(isDue_, false) && !hasChanged) return;

    const common::IndexMembers members = tables.QuoteOf(index).record.index.members;
    if (hasChanged) {
        if (balances_.size() == kHistoryLength) balances_.pop_back();
        balances_.insert(balances_.begin(), members.riseStrength - members.fallStrength);
    }
    DrawMarks(paint);
    if (members.count > 0) DrawBars(paint, members);
}

void BalanceBar::DrawMarks(Painter& paint) const {
    Point at{Box().left + kNewestMarkAt.x, Box().top + kNewestMarkAt.y};
    for (size_t i = 1; i < balances_.size(); ++i, at.x -= CellWidth(Font::k8)) {
        const int newer = balances_[i - 1];
        const int older = balances_[i];
        const char mark = newer > older ? kUpMark : newer < older ? kDownMark : '=';
        paint.DrawFontText(at, {&mark, 1}, Font::k8, newer >= 0 ? Colour::kRise : Colour::kFall);
    }
}

void BalanceBar::DrawBars(Painter& paint, const common::IndexMembers& members) const {
    const Rect box = Box();
    const Rect inside{box.left + 1, box.top + 1, box.right - 1, box.bottom - 1};
    paint.ClearRect(inside);
    for (int x = box.left + kHalfWidth / 2; x < box.right; x += kHalfWidth / 2)
        paint.Line({x, inside.top}, {x, inside.bottom}, Colour::kFrame);

    const int shared = members.unchanged / 2;
    DrawSide(paint, inside,
             {-1, members.upTicks + shared, platform::kRed, members.onlyBids, platform::kLightRed},
             members.count);
    DrawSide(paint, inside,
             {1, members.downTicks + shared, platform::kGreen, members.onlyAsks, platform::kLightGreen},
             members.count);
}

}  // namespace terminal
