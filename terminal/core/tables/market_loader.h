// Copies the markets out of the realtime files, once at the start.
#pragma once

#include "terminal/core/base/session.h"
#include "terminal/core/tables/quote_tables.h"
#include "terminal/core/tables/side_data.h"

namespace terminal {

// Loads the markets that the switches leave on, with all of the side data; the custom lists are to be
// resolved afterwards. False when neither Shanghai nor Shenzhen is there, or a market other than Hong Kong
// has its table of contents but no quotes.
bool LoadAllMarkets(const Session& session, QuoteTables& tables, SideData& side);

// For a terminal that missed quotes: takes those from the loaded markets' files that are newer than its own.
// False when the files are another day's. For IfAllWasRead: what can't be read is passed over.
bool ReloadQuotes(QuoteTables& tables);

}  // namespace terminal
