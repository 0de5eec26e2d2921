// Turns what a market knows of a security into the record that files and broadcast carry, and back.
#pragma once

#include "common/datatree/now_record.h"
#include "transcoder/market/day/categories.h"
#include "transcoder/market/day/market_day.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

// The head is the kind, the code and the name field. Without it these stay as they are, and so does
// everything else that the security's form of the record doesn't write.
enum class NowHead { kWrite, kKeep };
void MakeNowRecord(const L2SnapshotRecord& stock, common::NowRecord& record, NowHead head);
// The day's own record from its snapshot, without the head.
void RebuildNowRecord(MarketDay& day, int position);

// What a record doesn't carry stays in the snapshot.
void UnpackNowRecord(const common::NowRecord& record, const CategoryTable& categories,
                     L2SnapshotRecord& stock);

}  // namespace transcoder
