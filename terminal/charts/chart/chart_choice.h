// What the user chose for the charts. The pages share one; a chart is handed it at each drawing.
#pragma once

#include "terminal/core/history/adjustment.h"
#include "terminal/core/history/averages.h"

namespace terminal {

struct ChartChoice {
    BarPeriod period = BarPeriod::kDay;
    // From 1 to kIndicatorCount, as in the lowest byte of the charts' codes.
    int indicator = 1;
    ExRightsMode exRights = ExRightsMode::kMarked;
    // YYYYMMDD, for ExRightsMode::kAtDate.
    int32_t referenceDate = 0;
    // Of the days of a repurchase, from 1 for Monday to 5; 0 for all.
    int weekday = 0;
    VolumeMode volumeMode = VolumeMode::kVolume;

    bool operator==(const ChartChoice&) const = default;
};

}  // namespace terminal
