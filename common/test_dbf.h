// For tests: the content of a dBASE file.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "common/dbf.h"

namespace common {

// Each field is a blank wider than its longest text. Every row has a text for every field.
inline std::string MakeDbf(const std::vector<std::string>& names,
                           const std::vector<std::vector<std::string>>& rows) {
    DbfFields fields(names.size());
    std::vector<std::string> records(rows.size(), " ");
    uint16_t length = 1;
    for (size_t i = 0; i < names.size(); ++i) {
        names[i].copy(fields[i].name, sizeof(fields[i].name));
        for (const auto& row : rows)
            fields[i].length = std::max<uint8_t>(fields[i].length, row[i].size() + 1);
        length += fields[i].length;
        for (size_t row = 0; row < rows.size(); ++row) records[row].append(rows[row][i]).resize(length, ' ');
    }
    std::string content =
        MakeDbfHead({.recordCount = static_cast<uint32_t>(rows.size()), .recordLength = length}, fields);
    for (const std::string& record : records) content += record;
    return content;
}

}  // namespace common
