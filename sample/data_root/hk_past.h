// Hong Kong's history before the first played day: its securities, day lines of a year and 5-minute lines of
// its last month, which end at the listing's previous closes.
#pragma once

#include "sample/day/hk_listing.h"

namespace sample {

// Into the working folder's data root, which has none yet. The first played day is YYYYMMDD. Failures are
// thrown.
void WriteHkPast(const HkListing& listing, int firstDay);

}  // namespace sample
