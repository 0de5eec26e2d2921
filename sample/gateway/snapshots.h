// What the exchange's data gateway tells of the made day: a message for each of Shenzhen's securities, with
// its present state.
#pragma once

#include <vector>

#include "common/bytes.h"
#include "sample/day/made_day.h"

namespace sample {

using GatewayBytes = std::vector<uint8_t>;

// Of a second of the day, as all messages have it.
int64_t MakeTimeStamp(const MadeDay& day, int second);
GatewayBytes MakeTimeMessage(const MadeDay& day, int second);
// The place is that of a security in the listing.
GatewayBytes MakeSnapshot(const MadeDay& day, size_t place, int second);
// Both are snapshots of one security and differ at most in their times.
bool TellTheSame(common::Bytes a, common::Bytes b);

}  // namespace sample
