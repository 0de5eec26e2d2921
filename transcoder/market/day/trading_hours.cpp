#include "transcoder/market/day/trading_hours.h"

#include <algorithm>
#include <span>

#include "common/calendar.h"

namespace transcoder {
namespace {

// From the begin of a trading period to its first quotes. A loss is believed two minutes later, so our clock
// may be four minutes ahead.
constexpr int kFirstQuoteMinutes = 3;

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

int TradesDueUntil(const CategoryTable& categories, int endTime, int minute) {
    const int last = LastTradeMinute(categories, endTime);
    const int marketEnd = common::HhmmToMinutes(endTime);
    int until = 0;
    for (const common::KindRecord& kind : KindsOf(categories))
        for (const common::TradingPeriod period : std::span(kind.periods.periods).first(kind.periods.count)) {
            if (period.start >= marketEnd || minute < period.start + kFirstQuoteMinutes) continue;
            // Nobody waits for the repos that go on behind the last trades that count.
            until = std::max(until, std::min<int>(period.end, period.start < last ? last : marketEnd));
        }
    return until;
}

}  // namespace transcoder
