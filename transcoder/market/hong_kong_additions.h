// What Hong Kong's source brings beside its quotes: broker queues, static data and single trades. Each goes
// to the market's files and on to the LAN. What names an index, or no security of the market, isn't stored.
#pragma once

#include "common/wire/hong_kong_records.h"
#include "transcoder/market/files/tick_file.h"

namespace transcoder {

void UpdateHkAddition(MarketContext& context, const common::HkBrokerQueue& record);
// The end of the security's place in "ruknowe2", which the record doesn't reach, stays.
void UpdateHkStatic(MarketContext& context, const common::HkStaticAddition& record);
// The packet is passed on whatever became of its trades.
void WriteHkTicks(MarketContext& context, TickFile& tickFile, const common::HkTickPacket& packet);

}  // namespace transcoder
