// What a market settles at its opening, before its files are made or reloaded.
#pragma once

#include <optional>

#include "transcoder/market/day/market_context.h"

namespace transcoder {

// Makes today the trading date, and the present minute, less the market's delay, the one that it stands at.
void StartClock(MarketContext& context);

// Whether the day's files must be made afresh: on request, on a new day, or when one of the core files is
// missing. Sets the context's flag, and starts the clock. Nothing while the file server can't tell: then the
// market can't open yet.
std::optional<bool> CheckFullInit(MarketContext& context);

// Whether new files can take the place of those that are there. Not when one that is written over belongs to
// another account, or the date can't be read, which is logged; nor when they hold trades without a date, as
// behind a full disk. Then they are to be set aside. Nothing while the file server can't tell.
std::optional<bool> CanReplaceFiles(const MarketContext& context);

// Makes room for the day's securities, by the counts of the market's sources and of the files to be reloaded.
// Room never shrinks. False, which is logged, without the memory or with more securities than positions.
bool AllocSpace(MarketContext& context);

// Before a full initialisation: deletes the Level-2 trades of the day before. False when the file server
// can't tell whether there are any.
bool ClearContractFile(const MarketContext& context);

// For files that can't be used and may be a day's only copy: moves them into a new folder "<YYYYMMDD>.Que",
// named after the date that they carry, or today's without one; or beside it without room for a folder.
// False, which is logged, when a file stays in its place.
bool BackupRealtimeFiles(MarketContext& context);

}  // namespace transcoder
