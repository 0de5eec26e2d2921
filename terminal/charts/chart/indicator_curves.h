// What an indicator's formula gave, drawn over the shown bars.
#pragma once

#include "terminal/charts/chart/bar_shapes.h"
#include "terminal/charts/chart/indicator_kinds.h"

namespace terminal {

class IndicatorCurves {
public:
    // All have to outlive it.
    IndicatorCurves(const ChartScene& scene, const IndicatorKind& kind, const IndicatorResult& result)
        : scene_(scene),
          kind_(kind),
          result_(result),
          parameters_(scene.Parameters(), scene.choice.indicator) {}

    // Makes room in the range for all that is drawn.
    void Extend(ValueRange& range) const;
    void Draw(const ValueScale& scale) const;

private:
    // The places at which it is drawn. A place shows the row that lies so many before it.
    BarLine LineOf(const Curve& curve) const;
    int ShiftOf(const Curve& curve) const;
    double ValueAt(const Curve& curve, int place) const;

    void Extend(ValueRange& range, const Curve& curve) const;
    void Draw(const ValueScale& scale, const Curve& curve) const;
    void DrawColumn(const ValueScale& scale, int place, double value) const;
    void DrawDot(const ValueScale& scale, int place, double value) const;
    void DrawTower(const ValueScale& scale, int bar) const;
    // A bar of the mean volume has twice the width of a candle.
    void DrawWideCandle(const ValueScale& scale, int bar, double volume) const;

    const ChartScene& scene_;
    const IndicatorKind& kind_;
    const IndicatorResult& result_;
    const IndicatorParameters parameters_;
};

// The colour of the curve's name and of its line.
Colour ColourOf(const Curve& curve);

}  // namespace terminal
