// The quote file of the China Securities Index company: a header line with the date and the number of lines,
// then a line for each index. Lines of another length, which are records of other kinds, are counted and
// skipped.
#pragma once

#include "transcoder/readers/record_cursor.h"

namespace transcoder {

// With their places in a line.
const std::vector<FieldLayout>& CsiIndexFields();

class CCsiIndexReader : public CRecordCursor {
public:
    static constexpr Result kEmptyFile = -120;
    static constexpr Result kFileTooLarge = -122;
    static constexpr Result kBadHeaderLine = -130;
    static constexpr Result kBadRecordType = -131;
    static constexpr Result kBadDateOrTime = -132;
    static constexpr Result kBadRecordCount = -133;
    static constexpr Result kWrongLineCount = -140;
    static constexpr Result kLineTooLong = -141;
    static constexpr Result kTooManyRecords = -142;

    using CRecordCursor::Close;
    using CRecordCursor::GetDate;
    using CRecordCursor::GetFileTime;
    using CRecordCursor::Open;
    using CRecordCursor::Reload;

private:
    Result Load(const platform::Path& path, Table& loaded) override;
};

}  // namespace transcoder
