// The pictures of the real-time screen, by their number in its code. Those with Level-2 data come last.
#pragma once

#include "terminal/core/screen_context.h"
#include "terminal/quotes/panels/side_panels.h"
#include "terminal/quotes/trend/trend_layout.h"

namespace terminal {

struct Terminal;

struct RealtimePicture {
    TrendLayout layout;
    PanelSet panels = PanelSet::kFiveLevels;
};

// A security without Level-2 data has the first picture in the place of those that need it.
RealtimePicture PictureOf(const Terminal& terminal, ScreenCode code, StockRef stock);

// Both go round, without the pictures that the security has no data for.
ScreenCode NextPictureCode(const Terminal& terminal, ScreenCode code, StockRef stock);
ScreenCode PreviousPictureCode(const Terminal& terminal, ScreenCode code, StockRef stock);

}  // namespace terminal
