// A whole dBASE III table in memory, walked by a cursor. The file is read by Open and replaced by Save, and
// is not open in between. A table is used by one thread at a time.
#pragma once

#include <list>
#include <span>
#include <string>

#include "common/dbf.h"
#include "transcoder/base/file.h"

namespace transcoder {

using common::DbfFieldKey;

class MMemoryDbfFile : public MFile {
public:
    static constexpr const char* kClassName = "MMemoryDbfFile";
    using BaseClass = MFile;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MMemoryDbfFile>; }

    // Names a record as long as the table holds it.
    using RecordHandle = const void*;

    // Saves a changed table; whoever must know whether that worked calls Close or Save before.
    ~MMemoryDbfFile() override { Close(); }

    // Both save the table held before and keep it when that fails.
    // After kDbfBadRecordCount the table has its fields and no records, and may be filled anew.
    Result Open(const MString& name);
    // Writes an empty table; refuses a file that exists. The offsets of the descriptors don't matter.
    Result Create(const MString& name, uint16_t recordLength,
                  std::span<const common::DbfFieldDescriptor> fields);
    // Writes a changed table that has records. On failure the old file stays and the table still counts as
    // changed.
    Result Save();
    Result Flush() { return Save(); }
    // Gives Save's result; the table is gone in any case.
    Result Close();

    int GetRecordCount() const { return static_cast<int>(records_.size()); }

    Result First();
    Result Last();
    // 0 at the end of the table, where the cursor stays.
    Result Next();
    Result Prev();
    // n records behind the first one; 0 when there are not so many, with the cursor on the last.
    Result Go(int n);
    RecordHandle GetCurrentRecord() const { return HasRecord() ? &*current_ : nullptr; }
    // The handle of a record that is gone leaves no current record.
    Result SetCurrentRecord(RecordHandle record);

    bool IsDeleted() const { return !HasRecord() || current_->front() == common::kDbfDeleted; }
    Result MarkDeleted();
    // A record of blanks at the end of the table or before the current record; it becomes the current one.
    Result AppendRecord() { return AddRecord(records_.end()); }
    Result InsertRecord() { return AddRecord(current_); }
    // Does not count as a change: a table left empty is not written.
    Result DeleteAllRecords();
    // To the first record, from the current one onward and around the end, whose field is what SetFieldString
    // would make of the text. Without one the cursor stays.
    Result Locate(DbfFieldKey field, const char* text);

    Result FindField(const char* name) const;
    // The field's length. The buffer is filled up with zeros, also in place of the field's trailing blanks.
    Result GetFieldData(DbfFieldKey field, char* buffer, uint16_t size) const;
    Result GetFieldInt(DbfFieldKey field, int& value) const;
    Result GetFieldDouble(DbfFieldKey field, double& value) const;
    // 0 when the field can't be read.
    int GetFieldInt(DbfFieldKey field) const;
    double GetFieldDouble(DbfFieldKey field) const;
    // What is longer than the field is cut, also a number.
    Result SetFieldString(DbfFieldKey field, std::string_view text);
    Result SetFieldInt(DbfFieldKey field, int value);
    Result SetFieldFloat(DbfFieldKey field, float value);

private:
    using Records = std::list<std::string>;

    bool HasRecord() const { return current_ != records_.end(); }
    Result Load(std::string_view content);
    Result Write();
    Result AddRecord(Records::iterator next);
    // The index of a field that the current record has, or a failure.
    Result IndexOf(DbfFieldKey field) const;
    Result GetText(DbfFieldKey field, std::string_view& text) const;

    MString name_;
    common::DbfHeader header_{};
    common::DbfFields fields_;
    Records records_;
    Records::iterator current_ = records_.end();
    bool changed_ = false;
};

}  // namespace transcoder
