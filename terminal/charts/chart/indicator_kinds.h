// The 42 indicators: their formulas, and how each is drawn and told.
#pragma once

#include <vector>

#include "terminal/charts/formulas/indicator_result.h"
#include "terminal/core/base/colours.h"
#include "terminal/core/config/indicator_params.h"
#include "terminal/core/history/averages.h"

namespace terminal {

constexpr int kIndicatorCount = static_cast<int>(kIndicatorParamTable.size()) - 1;

// The user's parameters of one indicator in one period, counted from 0.
class IndicatorParameters {
public:
    IndicatorParameters(const common::ParameterBlock& block, int indicator)
        : words_(block.begin() + kIndicatorParamTable.at(indicator).first) {}
    int operator[](size_t number) const { return words_[number]; }

private:
    common::ParameterBlock::const_iterator words_;
};

struct IndicatorInput {
    const Bars& bars;
    IndicatorParameters parameters;
    // Of the same period; filled for those that need it.
    const Bars& mainIndex;
};

enum class CurveShape {
    kLine,
    kDottedLine,
    // From 0 to the value, or to twice the value.
    kColumns,
    kDoubleColumns,
    kDots,
    // These show the bars themselves. The wide ones are as wide as the slot's volume.
    kCandles,
    kPriceBars,
    kWideCandles,
    kTowers,
};

struct Curve {
    CurveShape shape;
    // Of the result. Its number gives the colour too, unless there is one of its own.
    int slot = 0;
    // The average over so many bars is drawn in their middle, half of the parameter further on.
    int centringParameter = -1;
};

struct CurveName {
    // May hold a %d for a parameter.
    const char* text;
    int parameter = 0;
    // By their order the names stand for the slots from 0 on.
    bool hasValue = true;
};

// The values from which the scale begins to fit what is drawn.
struct ScaleStart {
    double lowest = 0;
    double highest = 0;
    enum { kFitted, kWithBoth, kFixed } use = kFitted;
};

struct IndicatorKind {
    std::optional<IndicatorResult> (*formula)(const IndicatorInput&);
    std::vector<Curve> curves;
    std::vector<CurveName> names;
    ScaleStart scale = {};
    // In whole units; drawn as far as they lie within the scale.
    std::vector<int> thresholds = {};
    // So many bars later than its own each value is drawn and told.
    int delay = 0;
};

// From 1 on.
const IndicatorKind& KindOf(int indicator);

}  // namespace terminal
