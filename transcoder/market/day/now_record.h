// Turns what a market knows of a security into the record that files and broadcast carry, and back.
#pragma once

#include "common/datatree/now_record.h"
#include "transcoder/market/day/categories.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

void MakeNowRecord(const L2SnapshotRecord& stock, common::NowRecord& record);
// What a record doesn't carry stays in the snapshot.
void UnpackNowRecord(const common::NowRecord& record, const CategoryTable& categories,
                     L2SnapshotRecord& stock);

}  // namespace transcoder
