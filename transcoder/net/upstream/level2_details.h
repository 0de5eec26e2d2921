// The pushes of an upstream server that go beside the quotes, into the Level-2 containers.
#pragma once

#include "transcoder/net/upstream/quote_decoders.h"

namespace transcoder {

void TakeTicks(const UpstreamTables& tables, common::Bytes data);
// The first queue of an unknown security ends them.
void TakeOrderQueues(const UpstreamTables& tables, common::Bytes data);

void TakeTradeRankings(const UpstreamTables& tables, common::Bytes data);
void TakeCancelRankings(const UpstreamTables& tables, common::Bytes data);
void TakeCancelSums(const UpstreamTables& tables, common::Bytes data);

}  // namespace transcoder
