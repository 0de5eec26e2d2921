#include "PublicLibrary/DriverData/type_periods.h"

namespace driverdata {

using common::TradingPeriodRecord;
using engine::MLocalSection;

void MTypePeriodTable::Clear() {
    const MLocalSection hold(&section_);
    records_.clear();
}

bool MTypePeriodTable::Append(std::span<const TradingPeriodRecord> records) {
    const auto isWhole = [](const TradingPeriodRecord& record) {
        return record.periodCount <= common::TradingPeriods::kMaximum;
    };
    const MLocalSection hold(&section_);
    if (records_.size() + records.size() > kMostRecords || !std::ranges::all_of(records, isWhole))
        return false;
    records_.insert(records_.end(), records.begin(), records.end());
    return true;
}

std::vector<TradingPeriodRecord> MTypePeriodTable::CopyAll() const {
    const MLocalSection hold(&section_);
    return records_;
}

size_t MTypePeriodTable::GetCount() const {
    const MLocalSection hold(&section_);
    return records_.size();
}

size_t MTypePeriodTable::CopyRecords(size_t first, common::MutableBytes out) const {
    const MLocalSection hold(&section_);
    if (first >= records_.size()) return 0;
    const size_t count = std::min(out.size() / sizeof(TradingPeriodRecord), records_.size() - first);
    std::ranges::copy(common::ArrayBytes(std::span(records_).subspan(first, count)), out.begin());
    return count;
}

}  // namespace driverdata
