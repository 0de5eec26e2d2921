// The markets by the names that all of the transcoder uses.
#pragma once

#include "common/datatree/markets.h"

namespace transcoder {

using common::kHongKong;
using common::kMarketCount;
using common::kShanghai;
using common::kShenzhen;

}  // namespace transcoder
