// "keyindex.dbf" in Shanghai's history folder: the key figures of its main indexes on the previous trading
// day, from the exchange's text.
#pragma once

#include <string>
#include <string_view>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// Where the exchange's text for a date is, by "netdrv.ini"; empty when that names no folder.
std::string KeyIndexPath(const std::string& dataRoot, int date);

// The table as it stood at the day's first call is kept as a dated copy, BACKUPDAYS of them. False when the
// table stays as it was, which is logged.
bool UpdateKeyIndexTable(const MarketContext& context, std::string_view text);

}  // namespace transcoder
