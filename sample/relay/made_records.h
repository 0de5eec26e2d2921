// What the made day's quotes become in the records of the relay drivers. Prices are thousandths of a yuan.
#pragma once

#include "common/datatree/kind_file.h"
#include "common/wire/driver_interface.h"
#include "common/wire/driver_level2.h"
#include "sample/day/made_day.h"

namespace sample {

// Volumes of equal parts but for the last, which has the rest. None is without a lot.
std::vector<int64_t> SplitVolume(int64_t volume, int parts, int lot);

// The categories of a played root's transcoder. Throws without their file.
common::KindFile ReadKindFile(const std::string& root);
common::DriverMarketType MakeMarketType(const common::KindRecord& kind);
// The number of a security's category.
uint8_t TypeOf(const Security& security, const common::KindFile& kinds);

common::IndexRecord MakeDayRecord(const Security& security, const Quote& quote);
void MakeRecord(const Security& security, const Quote& quote, common::StockSnapshotL1Record& record);
// Behind the made levels lie five more of the same volumes.
void MakeRecord(const Security& security, const Quote& quote, common::StockSnapshotL2Record& record);
// Of a repo's rates. Changes are told in basis points.
common::RepoWeightRecord MakeWeightedAverage(const Security& repo, const Quote& quote);
// Counts a yuan, and a coupon as large as the bond, in so many parts.
common::BondInterestRecord MakeBondInterest(const Security& bond, int date, int parts);

}  // namespace sample
