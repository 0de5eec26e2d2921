// The securities that Shanghai accepts as collateral today, by its list. They carry a mark as their second
// status character: 'C' for kind "001", 'S' for kind "002", 'A' for both.
#pragma once

#include <optional>
#include <string>

#include "transcoder/market/files/realtime_writer.h"

namespace transcoder {

// Marks them in their snapshots and in "ruknow", and tells the LAN. The list alone counts, whatever marks an
// earlier opening of the day has left; without a list those stay.
void LoadCollateralList(MarketContext& context, RealtimeWriter& writer,
                        const std::optional<std::string>& list);

}  // namespace transcoder
