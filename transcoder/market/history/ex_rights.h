// The ex-rights events of a security, by which the days before them are brought to today's share basis.
#pragma once

#include <span>
#include <vector>

#include "common/datatree/history_files.h"
#include "platform/paths.h"

namespace transcoder {

// The events that change anything, newest first; none without a file.
std::vector<common::WeightRecord> ReadWeightRecords(const platform::Path& path, int market);
// Changes the close and the volume of a day by each event after it, in the order given.
void ApplyExRights(common::DayLineRecord& day, std::span<const common::WeightRecord> weights);

}  // namespace transcoder
