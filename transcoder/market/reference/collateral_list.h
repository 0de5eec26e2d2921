// Shanghai's securities for margin trading today, by its list. They carry a mark as their second status
// character, as Shenzhen's have it: 'C' for those that are bought on credit, kind "001", 'S' for those that
// are lent, kind "002", 'A' for both.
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
