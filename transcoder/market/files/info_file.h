// "rukinfo" and "rukhistrade" of a market. What they say is made from the market's category table, layout and
// clock each time it is written.
#pragma once

#include "common/datatree/info_file.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

// "rukinfo" alone, as the market stands. False when the write failed.
bool WriteInfoFile(MarketContext& context);

// "rukinfo" as an earlier run left it. False when it can't be opened, or can't be right, which is logged.
bool ReadInfoFile(const MarketContext& context, common::InfoFile& info);

// "rukhistrade" alone.
void WritePeriodHistory(const MarketContext& context);

// For a new day: settles the day's categories, layout and clock and writes both files. On a reload takes them
// from "rukinfo". False when that can't be opened, isn't sound or is that of another day than the clock's.
bool InitInfoFile(MarketContext& context);

}  // namespace transcoder
