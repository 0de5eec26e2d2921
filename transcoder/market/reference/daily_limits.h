// The price limits of Shanghai's codes that begin with "651", which quotes don't change.
#pragma once

#include "transcoder/market/files/realtime_writer.h"

namespace transcoder {

// Takes the limits from the base driver, except for a security on its listing day. The market has been
// opened.
void Update651Extras(MarketContext& context, RealtimeWriter& writer);

}  // namespace transcoder
