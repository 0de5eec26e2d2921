// The report table that an information service would bring: how made analysts rate some of the listing's
// shares. It is written into the working folder's data root. Failures are thrown.
#pragma once

#include "sample/day/listing.h"

namespace sample {

// The table with its columns, its explanation and its line of the menu.
void WriteReport(const Listing& listing);
// Terminals show the tables for two weeks from the date on, YYYYMMDD.
void WriteReportDate(int date);

}  // namespace sample
