// The exchanges' dBASE tables, read whole. Reload succeeds only while the table keeps its fields and its
// number of records, so that indexes taken after Open stay right; when it fails, Open takes the new shape.
#pragma once

#include "common/dbf.h"
#include "transcoder/readers/record_cursor.h"

namespace transcoder {

class CDbfReader : public CRecordCursor {
public:
    static constexpr Result kHeaderCut = -1;
    static constexpr Result kNoFields = -2;
    static constexpr Result kFieldsChanged = -3;
    static constexpr Result kFieldsCut = -5;
    static constexpr Result kRecordsChanged = -6;
    static constexpr Result kRecordsCut = -8;
    static constexpr Result kBadHeaderLength = -9;
    static constexpr Result kNoRecords = -10;
    static constexpr Result kNoRecordLength = -11;

    using CRecordCursor::Close;
    using CRecordCursor::GetDate;
    using CRecordCursor::GetFileTime;
    using CRecordCursor::Open;
    using CRecordCursor::Reload;

    // Whether a table is loaded.
    bool IsOpen() const { return GetRecordCount() > 0; }
    // Of the current record, whose fields can be read all the same.
    bool IsDeleted() const;
    // Windows gives a copy its size first, and then its rows: those that are still to come are all zeros.
    bool LacksRows() const;
    // Of an exchange's quote table: never before the first trades of a day.
    bool HasTraded() const;

protected:
    // The header is all zeros when the file is shorter than one.
    virtual Result CheckHeader(const common::DbfHeader& header, std::string_view file) const;

private:
    Result Load(const platform::Path& path, Table& loaded) override;
};

// Takes a file only when its size is exactly what the header says. One end mark may follow.
class CDbfFile : public CDbfReader {
public:
    static constexpr Result kHeaderCut = -10;
    static constexpr Result kNoRecords = -11;
    static constexpr Result kNoRecordLength = -12;
    static constexpr Result kWrongSize = -13;

private:
    Result CheckHeader(const common::DbfHeader& header, std::string_view file) const override;
};

}  // namespace transcoder
