// The operator's way to be rid of a security's wrong quotes while its market is open.
#pragma once

#include "transcoder/market/files/realtime_writer.h"

namespace transcoder {

// Makes the security one without quotes today, in memory and in the realtime files; what no quote would bring
// back stays. False, with nothing changed, when the market has no such position or its files are closed.
bool ClearStock(MarketContext& context, RealtimeWriter& writer, int position);

}  // namespace transcoder
