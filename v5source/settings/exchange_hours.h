// The hours of Shenzhen's exchange that the driver goes by. When it connects, loads and ends its day are
// settings.
#pragma once

#include "v5source/settings/options.h"

namespace v5 {

// HHMM
inline constexpr DayWindow kMorning{930, 1130};
inline constexpr DayWindow kAfternoon{1300, 1500};

constexpr uint32_t Time6(uint16_t hhmm) { return hhmm * 100U; }

// HHMMSS, like all times below.
inline constexpr uint32_t kOpenTime = Time6(kMorning.start);
inline constexpr uint32_t kCloseTime = Time6(kAfternoon.end);
// Snapshots of the day are saved from then on.
inline constexpr uint32_t kFirstSaveTime = 85500;
// Between these two the host gets the closing state again. From the first on, the exchange's closing prices
// are looked for.
inline constexpr uint32_t kClosingStateFrom = 150100;
inline constexpr uint32_t kClosingStateUntil = 151000;

}  // namespace v5
