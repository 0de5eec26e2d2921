// A text table that names its own columns: a line "name=description" for each, a line of equals signs or an
// empty one, then data lines with "|" behind every column. The first data line fixes the widths; lines of
// another length are skipped.
#pragma once

#include "transcoder/readers/record_cursor.h"

namespace transcoder {

class CTextLineReader : public CRecordCursor {
public:
    static constexpr Result kBadDictionaryLine = -111;
    // No separator, or nothing in front of it.
    static constexpr Result kNoDictionary = -120;
    static constexpr Result kTooManyColumns = -130;
    static constexpr Result kNoRecords = -131;

    using CRecordCursor::Close;
    using CRecordCursor::Open;
    using CRecordCursor::Reload;

private:
    Result Load(const platform::Path& path, Table& loaded) override;
};

}  // namespace transcoder
