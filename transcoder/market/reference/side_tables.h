// Three tables of the base driver on their way into the data tree, at each opening of Shanghai and Shenzhen;
// for Hong Kong nothing happens. An empty table leaves what an earlier opening wrote, and so does a failure,
// which is logged.
#pragma once

#include <vector>

#include "common/datatree/reference_files.h"
#include "transcoder/market/files/realtime_writer.h"

namespace transcoder {

// "cdrcx", which is there afterwards even without items.
void WriteCdrList(const MarketContext& context, const std::vector<common::CdrItem>& items);

// Shenzhen's go to "szzqgz.dat", those of Shanghai's bonds into their records of "ruknowex".
void TakeBondValuations(MarketContext& context, RealtimeWriter& writer,
                        const std::vector<common::BondValuation>& valuations);

// Into "shqzxx.dbf" or "szqzxx.dbf" of the history folder, where the site has such a table.
void WriteWarrantFile(const MarketContext& context, const std::vector<WarrantRecord>& warrants);

}  // namespace transcoder
