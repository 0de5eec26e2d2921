// Share capital and listing dates, from "shbase.dbf" or "szbase.dbf" in the market's history folder.
#pragma once

#include "transcoder/market/files/realtime_writer.h"

namespace transcoder {

// Into the snapshots; a security that is listed today loses its price limits in "ruknowex". Without a table,
// which is logged, all stays. Hong Kong has none.
void LoadFinancialData(MarketContext& context, RealtimeWriter& writer);

}  // namespace transcoder
