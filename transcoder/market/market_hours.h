// When a market opens and closes, HHMM.
#pragma once

namespace transcoder {

constexpr int kUsualStart = 915;
constexpr int kUsualEnd = 1515;

// Both are times of a day, and the end is the later one; it may be 2400.
bool AreMarketHours(int start, int end);
// Hours from the settings file that can't be are logged and give way to the usual ones.
void MendMarketHours(int market, int& start, int& end);

}  // namespace transcoder
