// The history before the first played day, so that a new root has full charts: day lines of a year and
// 5-minute lines of its last month for every security that has a price. They end at the listing's previous
// closes, and "CDPTBP" holds what the last of these days leaves for the next. One share has had two ex-rights
// events.
#pragma once

#include "common/datatree/history_files.h"
#include "sample/day/listing.h"

namespace sample {

// Into the working folder's data root, which has none yet. The first played day is YYYYMMDD. Failures are
// thrown.
void WritePast(const Listing& listing, int firstDay);

// What the close of the security's last day leaves for the next one.
common::CdptbpRecord LastDaysOf(const std::string& code, const std::vector<common::DayLineRecord>& days,
                                int lot);

}  // namespace sample
