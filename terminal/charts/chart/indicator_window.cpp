#include "terminal/charts/chart/indicator_window.h"

#include "common/text.h"
#include "terminal/charts/chart/indicator_curves.h"
#include "terminal/charts/chart/indicator_pictures.h"
#include "terminal/charts/chart/value_row.h"
#include "terminal/core/draw/number_text.h"
#include "terminal/core/menus/name_search.h"

namespace terminal {
namespace {

using Picture = IndicatorKind::Picture;
using Subjects = IndicatorKind::Subjects;

void DrawRefusal(const ChartScene& scene, const char* text) {
    scene.paint.DrawFontText({scene.layout.frame.left + 140, scene.layout.volumeBottom + 52}, text, Font::k16,
                             Colour::kRise);
}

ValueScale ScaleOf(const ChartLayout& layout, const ScaleEnds& ends, ValueRange shown) {
    const int bottom = layout.frame.bottom - 1;
    const int top = bottom - layout.indicatorRows.Span();
    if (ends.use == ScaleEnds::Use::kFixed) return {bottom, ends.bottom, top, ends.top};
    if (ends.use == ScaleEnds::Use::kShown || shown.lowest > shown.highest) {
        shown.Extend(ends.bottom);
        shown.Extend(ends.top);
    }
    return {bottom, shown.lowest, top, shown.highest};
}

void DrawScale(const ChartScene& scene, const IndicatorKind& kind, const ValueScale& scale) {
    constexpr int kLabelX = -66;
    constexpr int kLabelRise = 7;
    constexpr int kCells = 8;
    const ChartLayout& layout = scene.layout;
    for (int row = 1; row <= layout.indicatorRows.count; ++row) {
        const int rise = row * layout.indicatorRows.height;
        // Over the distribution only the uppermost line is drawn.
        if (kind.picture != Picture::kDistribution || row == layout.indicatorRows.count)
            scene.DrawGridLine(layout.frame.bottom - rise - 1);
        if (!scene.ShowsCursor())
            scene.paint.DrawFontText(
                {layout.frame.left + kLabelX, layout.frame.bottom - rise - kLabelRise},
                DecimalText(scale.ValueAt(rise) / kind.unit, kCells, {.decimals = 2, .plus = true}),
                Font::k16, Colour::kIndicatorScale);
    }
    for (const int threshold : kind.thresholds)
        if (const double value = threshold * 1000.0; scale.Shows(value))
            scene.DrawAcross(scale.Y(value), Colour::kThreshold, platform::LineStyle::kDashed);
}

std::string TextOf(const CurveName& name, const IndicatorParameters& parameters) {
    std::string text = name.text;
    if (const size_t place = text.find("%d"); place != std::string::npos)
        text.replace(place, 2, std::to_string(parameters[name.parameter]));
    return text;
}

Colour ColourOfSlot(const IndicatorKind& kind, int slot) {
    const auto curve = std::ranges::find(kind.curves, slot, &Curve::slot);
    return curve == kind.curves.end() ? LineColour(slot) : ColourOf(*curve);
}

void DrawValues(const ChartScene& scene, const IndicatorKind& kind, const IndicatorResult* result) {
    const IndicatorParameters parameters(scene.Parameters(), scene.choice.indicator);
    const int row = std::max(scene.ToldBar() - kind.delay, 0);
    std::vector<ToldValue> values;
    for (int slot = 0; slot < std::ssize(kind.names); ++slot) {
        values.push_back({TextOf(kind.names[slot], parameters), ColourOfSlot(kind, slot)});
        if (result && kind.names[slot].hasValue && result->HasValue(row, slot))
            values.back().value = static_cast<double>(result->rows[row][slot]) / kind.unit;
    }
    DrawValueRow(scene.paint, {scene.layout.frame.left + 2, scene.layout.volumeBottom + 2},
                 scene.layout.frame.right, values, 2);
}

void DrawBoxWindow(const ChartScene& scene, const IndicatorKind& kind) {
    const std::vector<PriceBox> boxes = ShownBoxes(scene);
    ValueRange range;
    for (const auto& [start, end] : boxes) {
        range.Extend(static_cast<double>(start));
        range.Extend(static_cast<double>(end));
    }
    const ValueScale scale = ScaleOf(scene.layout, kind.ends, range);
    DrawScale(scene, kind, scale);
    DrawBoxes(scene, scale, boxes);
    DrawValues(scene, kind, nullptr);
}

void DrawCurveWindow(const ChartScene& scene, const IndicatorKind& kind, const IndicatorResult& result) {
    const IndicatorCurves curves(scene, kind, result);
    ValueRange range;
    if (kind.picture == Picture::kDistribution) {
        const PriceDistribution distribution = ShownDistribution(scene);
        range = {static_cast<double>(distribution.lowest), static_cast<double>(distribution.highest)};
        DrawDistribution(scene, distribution);
    } else {
        curves.Extend(range);
    }
    const ValueScale scale = ScaleOf(scene.layout, kind.ends, range);
    DrawScale(scene, kind, scale);
    curves.Draw(scale);
    DrawValues(scene, kind, &result);
}

}  // namespace

bool NeedsMainIndex(StockRef stock, int indicator) {
    return KindOf(indicator).subjects == Subjects::kNoIndexes && !stock.IsIndex();
}

void DrawIndicatorWindow(const ChartScene& scene, const Bars& mainIndex) {
    constexpr Point kNameAt{-60, -10};
    const ChartLayout& layout = scene.layout;
    const int indicator = scene.choice.indicator;
    const IndicatorKind& kind = KindOf(indicator);
    if (!scene.ShowsCursor())
        scene.paint.DrawFontText({layout.frame.left + kNameAt.x, layout.volumeBottom + kNameAt.y},
                                 kIndicatorNames.at(indicator - 1).name, Font::k16, Colour::kText);

    const bool isIndex = scene.stock.IsIndex();
    if (kind.subjects == Subjects::kIndexes && !isIndex) return DrawRefusal(scene, "个股无此指标！");
    if (kind.subjects == Subjects::kNoIndexes && isIndex) return DrawRefusal(scene, "指数无此指标！");
    if (kind.picture == Picture::kBoxes) return DrawBoxWindow(scene, kind);
    if (NeedsMainIndex(scene.stock, indicator) && mainIndex.empty()) return;
    const auto result = kind.formula({scene.bars, {scene.Parameters(), indicator}, mainIndex});
    if (!result) return DrawRefusal(scene, "指标参数错误！");
    if (kind.picture == Picture::kLevelTable) return DrawLevelTable(scene, *result);
    DrawCurveWindow(scene, kind, *result);
}

}  // namespace terminal
