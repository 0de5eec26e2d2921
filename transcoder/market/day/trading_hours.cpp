#include "transcoder/market/day/trading_hours.h"

#include <algorithm>
#include <span>

#include "common/calendar.h"

namespace transcoder {
namespace {

// From the begin of a trading period to its first quotes.
constexpr int kFirstQuoteMinutes = 2;

std::span<const common::KindRecord> KindsOf(const CategoryTable& categories) {
    return std::span(categories.kinds).first(categories.count);
}

}  // namespace

int LastTradeMinute(const common::KindRecord& kind, int endTime) {
    int last = 0;
    for (const common::TradingPeriod period : std::span(kind.periods.periods).first(kind.periods.count))
        if (period.end <= common::HhmmToMinutes(endTime)) last = std::max<int>(last, period.end);
    return last;
}

int LastTradeMinute(const CategoryTable& categories, int endTime) {
    int last = 0;
    for (const common::KindRecord& kind : KindsOf(categories))
        last = std::max(last, LastTradeMinute(kind, endTime));
    return last;
}

Trading TradingAt(const CategoryTable& categories, int endTime, int minute) {
    Trading trading = Trading::kNotBegun;
    const int last = LastTradeMinute(categories, endTime);
    for (const common::KindRecord& kind : KindsOf(categories))
        for (const common::TradingPeriod period : std::span(kind.periods.periods).first(kind.periods.count)) {
            // Nobody waits for the trades of a period that goes on behind the market's end.
            if (minute >= period.end || (minute >= last && period.start < last))
                trading = Trading::kPaused;
            else if (minute >= period.start + kFirstQuoteMinutes)
                return Trading::kGoesOn;
        }
    return trading;
}

}  // namespace transcoder
