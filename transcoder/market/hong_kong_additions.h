// What Hong Kong's source brings beside its quotes: names, broker queues, static data and single trades. Each
// goes to the market's files and on to the LAN. What is about no security of the market isn't stored, and of
// an index only its name.
#pragma once

#include "common/wire/hong_kong_records.h"
#include "transcoder/market/files/realtime_writer.h"

namespace transcoder {

// The feed tells names all day, but less often than quotes: the market takes each that is another than its
// own. False when the name table lacks it.
bool UpdateHkName(MarketContext& context, RealtimeWriter& writer, const QuoteRecord& quote);
void UpdateHkAddition(MarketContext& context, const common::HkBrokerQueue& record);
// The end of the security's place in "ruknowe2", which the record doesn't reach, stays.
void UpdateHkStatic(MarketContext& context, const common::HkStaticAddition& record);
// The packet is passed on whatever became of its trades.
void WriteHkTicks(MarketContext& context, RealtimeWriter& writer, const common::HkTickPacket& packet);

}  // namespace transcoder
