// The forms that a single bar has in the areas of a chart.
#pragma once

#include "terminal/charts/chart/chart_scene.h"

namespace terminal {

// Whether it closed below its open. One that closed there goes on from the bar before it.
bool IsFalling(const Bars& bars, int bar);
// A rising body is an outline, a falling one is filled.
void DrawBody(Painter& paint, Rect body, bool isFalling);

// With a body of that width.
void DrawCandle(const ChartScene& scene, const ValueScale& scale, int bar, int left, int right);
void DrawOhlcBar(const ChartScene& scene, const ValueScale& scale, int bar);

// From the first bar that has a value up to the end, as far as they are shown.
struct BarLine {
    int first = 0;
    int end = 0;
    Ink ink;
    platform::LineStyle style = platform::LineStyle::kSolid;
    // Where ex-rights days part the prices, as the averages of prices do.
    bool breaksAtGaps = false;
};

// Joins the middles of the bars. The function gives their values.
template <class ValueOf>
void DrawBarLine(const ChartScene& scene, const ValueScale& scale, const BarLine& line, ValueOf valueOf) {
    const ShownBars& shown = scene.shown;
    for (int bar = std::max(shown.first, line.first) + 1; bar < line.end; ++bar) {
        if (line.breaksAtGaps && bar < std::ssize(scene.bars) && scene.bars[bar].hasEvents) continue;
        scene.paint.Line({shown.Middle(bar - 1), scale.Y(valueOf(bar - 1))},
                         {shown.Middle(bar), scale.Y(valueOf(bar))}, line.ink, line.style);
    }
}

}  // namespace terminal
