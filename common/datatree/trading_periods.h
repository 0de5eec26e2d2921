// The trading periods of a category of securities, and its trend positions: the trading minutes that have
// passed since the open. Position 0 is the open itself, so 9:30-11:30 and 13:00-15:00 have 241 positions.
// Minutes are minutes of the day (hour x 60 + minute).
#pragma once

#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct TradingPeriod {
    uint16_t start;
    uint16_t end;
};

// As category records carry them: in the order of time, a period covering the minutes behind its start up to
// and with its end.
struct TradingPeriods {
    static constexpr int kMaximum = 4;

    uint8_t count;
    TradingPeriod periods[kMaximum];
};
#pragma pack(pop)
static_assert(sizeof(TradingPeriods) == 17);

// A category without periods has one position, 0.
uint16_t TrendCount(const TradingPeriods& periods);
// A minute before the open has position 0, one in a break that of the break's start, one after the close the
// last.
uint16_t MinuteToTrendIndex(uint16_t minute, const TradingPeriods& periods);
// A position at the end of a period is that end, not the start of the next one.
uint16_t TrendIndexToMinute(uint16_t index, const TradingPeriods& periods);

// 1530 and 15 x 60 + 30.
constexpr uint16_t HhmmToMinutes(int hhmm) { return static_cast<uint16_t>(hhmm / 100 * 60 + hhmm % 100); }
constexpr uint16_t MinutesToHhmm(int minutes) {
    return static_cast<uint16_t>(minutes / 60 * 100 + minutes % 60);
}

}  // namespace common
