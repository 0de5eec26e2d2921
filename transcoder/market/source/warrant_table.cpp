#include "transcoder/market/source/warrant_table.h"

#include <algorithm>
#include <numeric>

#include "common/text.h"

namespace transcoder {

void WarrantTable::Set(std::vector<WarrantRecord> warrants) {
    warrants_ = std::move(warrants);
    order_.resize(warrants_.size());
    std::iota(order_.begin(), order_.end(), 0);
    std::ranges::stable_sort(order_, [this](int a, int b) {
        return common::CompareNoCase(warrants_[a].Code(), warrants_[b].Code()) < 0;
    });
}

const WarrantRecord* WarrantTable::FindWarrant(std::string_view code) const {
    const auto found = std::ranges::partition_point(
        order_, [&](int i) { return common::CompareNoCase(warrants_[i].Code(), code) < 0; });
    if (found == order_.end() || !common::EqualNoCase(warrants_[*found].Code(), code)) return nullptr;
    return &warrants_[*found];
}

}  // namespace transcoder
