// Shanghai's list of depositary receipts, which each source of Shanghai reads beside its quotes.
#pragma once

#include "transcoder/market/day/side_files.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

// Reads in the settings where the list lies.
void AddCdrList(SideFiles& files, CQuoteDriver& source);

}  // namespace transcoder
