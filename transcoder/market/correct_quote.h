// The operator's way to set figures of a security by hand while its market is open. They last until its
// source sends others.
#pragma once

#include <functional>

#include "transcoder/market/files/realtime_writer.h"

namespace transcoder {

// Sets prices and volumes in the record as it stands by then.
using QuoteCorrection = std::function<void(L2SnapshotRecord&)>;

// Brings the correction to the realtime files and the broadcast like a trade. False, with nothing changed,
// when the market has no such position or its files are closed.
bool CorrectQuote(MarketContext& context, RealtimeWriter& writer, int position,
                  const QuoteCorrection& correction);

}  // namespace transcoder
