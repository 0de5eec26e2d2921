// A dBASE III table, read whole, whose fields are served one record at a time. The file is only open while it
// is read. Any thread may call anything; who reads several fields of a record must keep others from moving
// on.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "common/dbf.h"
#include "platform/paths.h"

namespace engine {

class MRDbFile {
public:
    // There is no current record.
    static constexpr Result kNoRecord = -2;

    Result Open(const platform::Path& path);
    // The same file's present content, from its first record on. Only a table with the same fields is taken,
    // and no more records than Open found. A failure leaves the table as it was.
    Result Reload();
    void Close();
    // All zeros while nothing is loaded.
    common::DbfHeader GetHeader() const;

    // Names count with their letter case. The text comes with its blanks and a closing zero; the result is
    // the field's width, or kBadArgument when that needs a larger buffer.
    Result GetFieldText(common::DbfFieldKey field, char* buffer, size_t size) const;
    // The number at the text's start, 0 without one. A negative one counts down from 2^32.
    Result GetFieldUInt(common::DbfFieldKey field, uint32_t& value) const;
    Result GetFieldDouble(common::DbfFieldKey field, double& value) const;

    Result First();
    Result Last();
    // kDbfAtFirst and kDbfAtLast at the table's ends.
    Result Prev();
    Result Next();
    // kBadArgument outside the table.
    Result GoTo(int record);
    int GetRecordCount() const;
    int GetFieldCount() const;

private:
    int CountRecords() const { return static_cast<int>(header_.recordCount); }
    bool HasRecord() const { return current_ >= 0 && current_ < CountRecords(); }

    mutable MCriticalSection section_;
    platform::Path path_;
    common::DbfHeader header_;
    common::DbfFields fields_;
    // One behind the other.
    std::string records_;
    uint32_t recordsAtOpen_ = 0;
    int current_ = 0;
};

}  // namespace engine
