// For tests: weight files.
#pragma once

#include "terminal/core/base/test_root.h"
#include "terminal/core/tables/ex_rights.h"

namespace terminal {

// Without a dividend it changes nothing.
inline common::WeightRecord WeightOn(int32_t date, int32_t dividend = 500) {
    common::WeightRecord record{};
    record.date = common::PackDateTime(date, 0);
    record.dividend = dividend;
    return record;
}

inline void PutWeights(int market, std::string_view code, const std::vector<common::WeightRecord>& records,
                       std::string_view tail = {}) {
    PutFile(BuildHistoryFilePath(market, code, HistoryFile::kExRights),
            std::string(common::TextOf(common::ArrayBytes(records))).append(tail));
}

}  // namespace terminal
