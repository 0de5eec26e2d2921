// A dBASE table, read whole. Rows and fields count from 1; a deleted row is read like any other.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "common/dbf.h"
#include "platform/paths.h"

namespace terminal {

class DbfTable {
public:
    // Nothing when the file can't be read, or when the sizes in its header disagree with each other or with
    // its length, as they do while it is being rewritten.
    static std::optional<DbfTable> DbfOpen(const std::string& path);

    int RowCount() const { return static_cast<int>(header_.recordCount); }
    // Of the first field with that name, in any letter case; 0 when there is none.
    int DbfFieldNumber(std::string_view name) const { return common::FindDbfFieldNoCase(fields_, name) + 1; }
    // With its blanks, and valid as long as the table stays where it is. Field 0 is the row's deletion mark.
    // Empty for a row or a field that the table lacks.
    std::string_view DbfGetField(int row, int field) const;
    std::string_view DbfGetField(int row, std::string_view name) const;

private:
    bool ReadHead();

    std::string content_;
    common::DbfHeader header_;
    common::DbfFields fields_;
};

}  // namespace terminal
