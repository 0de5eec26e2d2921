// What stands on Hong Kong's pages besides quotes, and comes from information services and the exchange:
// made up for the listing and written into the working folder's data root. Failures are thrown.
#pragma once

#include "sample/day/hk_listing.h"

namespace sample {

// The share that the day's announcement names.
constexpr char kHkAnnouncedCode[] = "00388";

// The companies' figures and texts, the rates and the brokers.
void WriteHkCompanies(const HkListing& listing);
// The day's announcement, and news for all columns. The date is YYYYMMDD.
void WriteHkNews(int date);

}  // namespace sample
