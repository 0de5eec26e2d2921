// For callers outside, as no source of the program has such files: a text file of fixed-width records whose
// fields are named in section "FieldInfo" of an ini file. Its first line is "YYYY-MM-DD HH:MM:SS|count", and
// only that line tells whether the file has changed.
#pragma once

#include <array>

#include "transcoder/readers/record_cursor.h"

namespace transcoder {

class CLayoutTextReader : public CRecordCursor {
public:
    static constexpr Result kUnchanged = 0;
    static constexpr Result kNoLayout = -1;
    // What Open makes of every failure of the data file.
    static constexpr Result kNoData = -2;
    static constexpr Result kBadHeaderLine = -112;
    static constexpr Result kBadHeaderFormat = -113;
    static constexpr Result kWrongSize = -114;
    static constexpr Result kBadLineLength = -116;

    // The layout is read once; it stays when only the data file fails.
    Result Open(std::string_view dataPath, std::string_view layoutPath);
    // 1, kUnchanged with table and cursor as they were, or a failure.
    using CRecordCursor::Reload;
    void Close();

private:
    Result Load(const platform::Path& path, Table& loaded) override;

    std::string layoutPath_;
    std::vector<FieldLayout> layout_;
    // Year to second in the header of the table held.
    std::array<int, 6> time_{};
};

}  // namespace transcoder
