#include "terminal/quotes/trend/trend_frame.h"

#include "terminal/quotes/trend/trend_cursor.h"

namespace terminal {
namespace {

using platform::LineStyle;

Rect OutlineOf(const TrendLayout& layout) {
    return {layout.frame.left - 1, layout.frame.top, layout.frame.right + 1, layout.frame.bottom};
}

void ClearPlaces(Painter& paint, const TrendLayout& layout) {
    const Rect outline = OutlineOf(layout);
    const int labelsTop = outline.top - TrendLayout::kLabelRise;
    paint.ClearRect(outline);
    paint.ClearRect({layout.LabelsLeft(), labelsTop, outline.left - 1, outline.bottom});
    if (layout.hasPercentLabels)
        paint.ClearRect({layout.MarginLeft(), labelsTop, layout.MarginRight(), layout.PercentLabelsBottom()});
    if (!layout.hasTimeLabels) return;
    // A picture with time labels has the screen's left edge, for its cursor's box and a third area's labels.
    paint.ClearRect({kWorkArea.left, labelsTop, kCursorBoxRight, outline.bottom});
    paint.ClearRect({kWorkArea.left, outline.bottom + 1,
                     layout.isBesideLevel2 ? outline.right : layout.MarginRight(),
                     outline.bottom + 1 + CellHeight(Font::k8)});
}

void DrawGrid(Painter& paint, const TrendScale& scale) {
    const TrendLayout& layout = scale.Layout();
    const Rect& frame = layout.frame;
    const auto across = [&](int y, LineStyle style, Colour colour = Colour::kGrid) {
        paint.Line({frame.left, y}, {frame.right, y}, colour, style);
    };
    const auto rowsAbove = [&](int bottom, const TrendLayout::Rows& rows) {
        for (int row = 1; row <= rows.count; ++row) across(bottom - row * rows.height, LineStyle::kDotted);
        if (rows.count > 0) across(bottom, LineStyle::kSolid);
    };

    const int linesBottom = layout.volumeRows.count > 0 ? layout.volumeBottom : layout.PriceBottom();
    for (const TrendScale::GridLine& line : scale.GridLines())
        paint.Line({line.x, frame.top}, {line.x, linesBottom}, Colour::kGrid,
                   line.isSolid ? LineStyle::kSolid : LineStyle::kDotted);
    rowsAbove(layout.PriceBottom(), layout.priceRows);
    // The volumes' top row lies right under the prices' bottom line.
    rowsAbove(layout.volumeBottom, {layout.volumeRows.height, layout.volumeRows.count - 1});
    rowsAbove(frame.bottom, layout.thirdRows);
    paint.Fill({frame.left, layout.referenceY - 1, frame.right, layout.referenceY + 1}, Colour::kGrid);
    if (scale.ThirdCrossesZero()) across(scale.ThirdY(0), LineStyle::kSolid, Colour::kThreshold);
}

}  // namespace

void DrawTrendFrame(Painter& paint, const TrendScale& scale) {
    ClearPlaces(paint, scale.Layout());
    paint.Outline(OutlineOf(scale.Layout()), Colour::kGrid);
    DrawGrid(paint, scale);
    scale.DrawLabels(paint);
}

}  // namespace terminal
