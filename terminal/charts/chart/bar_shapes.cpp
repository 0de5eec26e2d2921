#include "terminal/charts/chart/bar_shapes.h"

namespace terminal {

bool IsFalling(const Bars& bars, int bar) {
    while (bar > 0 && bars[bar].close == bars[bar].open && bars[bar - 1].close == bars[bar].open) --bar;
    const BarRecord& record = bars[bar];
    if (record.close != record.open) return record.close < record.open;
    return bar > 0 && bars[bar - 1].close > record.open;
}

void DrawBody(Painter& paint, Rect body, bool isFalling) {
    if (isFalling)
        paint.Fill(body, Colour::kFallingCandle);
    else
        paint.Outline(body, Colour::kRise);
}

void DrawCandle(const ChartScene& scene, const ValueScale& scale, int bar, int left, int right) {
    const BarRecord& record = scene.bars[bar];
    const bool isFalling = IsFalling(scene.bars, bar);
    const int middle = scene.shown.Middle(bar);
    const auto drawWick = [&](int32_t from, int32_t to) {
        scene.paint.Line({middle, scale.Y(from)}, {middle, scale.Y(to)},
                         isFalling ? Colour::kFallingCandle : Colour::kRise);
    };
    drawWick(record.high, std::max(record.open, record.close));
    drawWick(record.low, std::min(record.open, record.close));
    DrawBody(scene.paint, {left, scale.Y(record.open), right, scale.Y(record.close)}, isFalling);
}

void DrawOhlcBar(const ChartScene& scene, const ValueScale& scale, int bar) {
    const BarRecord& record = scene.bars[bar];
    const ShownBars& shown = scene.shown;
    const int middle = shown.Middle(bar);
    const int close = scale.Y(record.close);
    scene.paint.Line({middle, scale.Y(record.high)}, {middle, scale.Y(record.low)}, Colour::kBarLine);
    scene.paint.Line({middle, close}, {middle + shown.Right(bar) - shown.X(bar), close}, Colour::kBarLine);
}

}  // namespace terminal
