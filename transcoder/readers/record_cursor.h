// What the readers of the exchanges' tables have in common: a table of equal records in memory, and a cursor
// on it. A reader opens its file by name for each load and keeps none open; a Reload that fails leaves table
// and cursor as they were, an Open that fails leaves no table. Each operation is atomic, a sequence of them
// is not: one thread at a time uses a reader.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "common/text.h"
#include "platform/paths.h"
#include "transcoder/base/date_time.h"
#include "transcoder/base/error_code.h"
#include "transcoder/base/locks.h"
#include "transcoder/readers/whole_records.h"

namespace transcoder {

struct FieldLayout {
    std::string name;
    char type = 'C';
    // In the record.
    uint32_t offset = 0;
    uint32_t width = 0;
    uint8_t decimals = 0;

    bool operator==(const FieldLayout&) const = default;
};

// Sets the offsets for a line with one separator between neighbours. Gives the line's length.
size_t PlaceInLine(std::span<FieldLayout> fields);

// One record, for those who walk thousands: no lock, no copy. Valid until the reader loads or closes. A field
// that the table lacks (any negative index) or that lies outside the record is empty, and 0 as a number.
class TableRow {
public:
    TableRow() = default;
    TableRow(std::string_view record, std::span<const FieldLayout> fields)
        : record_(record), fields_(fields) {}

    std::string_view Text(int field) const {
        if (static_cast<size_t>(field) >= fields_.size()) return {};
        const FieldLayout& layout = fields_[field];
        if (size_t{layout.offset} + layout.width > record_.size()) return {};
        return {record_.data() + layout.offset, layout.width};
    }
    int Int(int field) const { return common::ParseInt(Text(field)); }
    double Double(int field) const { return common::ParseDouble(Text(field)); }
    std::string_view Record() const { return record_; }

private:
    std::string_view record_;
    std::span<const FieldLayout> fields_;
};

// Results are 1, or negative.
class CRecordCursor {
public:
    CRecordCursor() = default;
    // A table of its own, for another thread.
    CRecordCursor(const CRecordCursor& other);
    virtual ~CRecordCursor() = default;

    int First();
    int Last();
    int Prev();
    int Next();
    int GoTo(int record);
    int GetRecordCount() const;
    int GetFieldCount() const;
    // The index of the field. Only 11 characters of a name count. -1 without a table, -2 when there is none.
    virtual int FindField(std::string_view name) const;

    // Of the current record. Copies the field as it stands and a zero byte; the capacity is without that
    // byte. The width, or -1; by name also what FindField gives.
    int GetFieldString(int field, char* buffer, int capacity) const;
    int GetFieldString(std::string_view name, char* buffer, int capacity) const;
    int GetFieldInt(int field, int& value) const;
    int GetFieldInt(std::string_view name, int& value) const;
    int GetFieldDouble(int field, double& value) const;
    int GetFieldDouble(std::string_view name, double& value) const;
    // 0 when the field can't be read.
    int GetFieldInt(int field) const;
    int GetFieldInt(std::string_view name) const;
    double GetFieldDouble(int field) const;
    double GetFieldDouble(std::string_view name) const;
    // 1 with the cursor on the first record whose field begins with the text; 0 when there is none.
    int FindRecord(int field, std::string_view text);
    int FindRecord(std::string_view name, std::string_view text);

    // Without moving the cursor. An empty row outside the table.
    TableRow GetRow(int record) const;

protected:
    static constexpr int kNotReadable = -1;
    static constexpr int kNoSuchField = -2;

    struct Table {
        std::vector<FieldLayout> fields;
        // As the file has them. The records lie one behind the other in here, or in the lines.
        std::string bytes;
        std::string lines;
        size_t firstRecord = 0;
        size_t recordLength = 0;
        int recordCount = 0;
        MDateTime fileTime;
        int date = 0;

        // Keeps the memory.
        void Clear();
        void AddLine(std::string_view line) {
            lines += line;
            ++recordCount;
        }
        std::string_view Record(int record) const;
    };

    // Each reader makes public what it offers of these. A failure is the file's system error or a code of
    // the reader's own. A load puts the cursor on record 0. When there is nothing new, a Reload gives
    // kNothingNew and leaves all as it was.
    Result Open(std::string_view path);
    Result Reload();
    // Frees the memory and forgets the path.
    void Close();
    // The last write of the file that the table was loaded from.
    MDateTime GetFileTime() const;
    // YYYYMMDD, from the file's head; 0 when it has none, and without a table.
    int GetDate() const;
    // For Load: the whole file into the table's bytes, and its time. Beside a table that is held there may be
    // nothing new, and records that are being written stay as they were.
    Result ReadFile(const platform::Path& path, const RecordForm& form, Table& loaded) const;

    mutable MCriticalSection lock_;
    Table table_;
    int cursor_ = 0;

private:
    // Fills a cleared table, under the lock. It takes the place of the one held only when the result is 1.
    virtual Result Load(const platform::Path& path, Table& loaded) = 0;

    // Of the current record; the text is valid while the lock is held.
    int GetText(int field, std::string_view& text) const;
    template <class Read>
    int ReadByName(std::string_view name, Read read) const;

    std::string path_;
    Table spare_;
};

template <class Visit>
void ForEachRow(const CRecordCursor& table, int first, Visit visit) {
    for (int i = first, count = table.GetRecordCount(); i < count; ++i) visit(table.GetRow(i));
}

}  // namespace transcoder
