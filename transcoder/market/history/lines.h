// What one day adds to the lines of a security: its day record, its 5-minute bars and its 1-minute bars. Each
// is empty for a security that gets none today. Sums that outgrow their field stay at its largest value.
#pragma once

#include "transcoder/market/history/line_file.h"
#include "transcoder/market/history/minute_series.h"

namespace transcoder {

Lines MakeDayLine(const ClosedMarket& market, int position);
// The first bar of both includes the open itself.
Lines MakeFiveMinuteLine(const ClosedMarket& market, int position, MinuteSeries& series);
Lines MakeOneMinuteLine(const ClosedMarket& market, int position, MinuteSeries& series);

}  // namespace transcoder
