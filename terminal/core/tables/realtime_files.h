// What the readers of the realtime files have in common. The files are written all day: each is opened for
// one question only.
#pragma once

#include <optional>

#include "common/datatree/realtime_layout.h"
#include "terminal/core/base/record_file.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// Nothing when it is missing or of another length.
std::optional<common::InfoFile> ReadInfoFile(const std::string& path);

// Where things lie in today's files of a loaded market.
common::RealtimeLayout LayoutOf(const QuoteTables& tables, int market);

}  // namespace terminal
