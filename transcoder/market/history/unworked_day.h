// A day that stands in a market's realtime files and in no history, since the program ended before its work
// was done. The mark "daywork" in the history holds the last trading date whose work is done.
#pragma once

#include <optional>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

constexpr std::string_view kDayMark = "daywork";
std::string DayMarkText(int date);

struct UnworkedDay {
    // YYYYMMDD; 0 when there is none.
    int date = 0;
    // Else the date is damaged, and nobody knows whose trades these are.
    bool isTradingDay = false;
};

// By the realtime files; those of today are their session's own matter. Nothing while the file server can't
// tell.
std::optional<UnworkedDay> FindUnworkedDay(const MarketContext& context);
// Whether nobody has done the day's work meanwhile, or made the files of a later one. Nothing while the file
// server can't tell.
std::optional<bool> IsUnworked(const MarketContext& context, int date);

// Whether the realtime files hold trades, or can't be read.
bool HasTrades(const MarketContext& context);

// When today's session begins, its mark says something about an earlier one. The day of a test counts as
// done. False while the mark is still to be changed.
enum class SessionKind { kDay, kTest };
bool MarkSession(const MarketContext& context, SessionKind kind);

}  // namespace transcoder
