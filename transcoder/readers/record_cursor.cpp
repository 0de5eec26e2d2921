/*
 * Holds a table of records of one length and reads fields from it at a cursor. Open clears the
 * table and calls Reload, which lets the derived class's Load fill a spare table and swaps the two
 * on success only. Reads go from the cursor to Table::Record and from there through a TableRow to
 * the field's text, which is converted on demand. Public methods take the lock and call one
 * another while holding it, so it must be one that a thread can take again.
 */
#include "transcoder/readers/record_cursor.h"

#include <algorithm>
#include <utility>

#include "platform/files.h"

namespace transcoder {

using common::kSuccess;

namespace {

constexpr size_t kNameLengthThatCounts = 11;
// The same value as kNotReadable, so callers see -1 in both cases.
constexpr int kOutsideTable = -1;

}  // namespace

// Widths 5, 6 and 8 give the offsets 0, 6 and 13 and a length of 21. The loop also counts a
// separator behind the last field, which the result takes off again; with no fields that would
// wrap, hence the 0.
size_t PlaceInLine(std::span<FieldLayout> fields) {
    uint32_t offset = 0;
    for (FieldLayout& field : fields) {
        field.offset = offset;
        offset += field.width + 1;
    }
    return fields.empty() ? 0 : offset - 1;
}

// Leaves the bytes as they are: with recordCount at 0 no record can be reached in them, and
// ReadFile goes by that count too.
void CRecordCursor::Table::Clear() {
    fields.clear();
    lines.clear();
    firstRecord = 0;
    recordLength = 0;
    recordCount = 0;
    date = 0;
    fileTime = {};
}

// The time is taken first: a write in between must not look as if it had been read.
Result CRecordCursor::ReadFile(const platform::Path& path, const RecordForm& form, Table& loaded) const {
    platform::FileInfo info;
    if (const Result result = platform::GetFileInfo(path, info); Failed(result)) return result;
    loaded.fileTime = MDateTime(platform::FileSeconds(info.modified));
    // The count decides, not the bytes, which outlive Clear. Otherwise a file opened again after
    // its table was dropped could pass for nothing new and never be loaded.
    const std::string_view known = table_.recordCount > 0 ? table_.bytes : std::string_view();
    return ReadWholeRecords(path, form, known, loaded.bytes);
}

// Takes the records from the lines if there are any, else from the file's bytes behind
// firstRecord. Load must set a count and length that fit the text: substr throws for a start
// behind its end and shortens a last record that is cut off.
std::string_view CRecordCursor::Table::Record(int record) const {
    if (record < 0 || record >= recordCount) return {};
    return std::string_view(lines.empty() ? bytes : lines)
        .substr(firstRecord + record * recordLength, recordLength);
}

// Copies in the body, not in an initializer list, because the other's lock has to be held first.
// The copy has its own lock and an empty spare table.
CRecordCursor::CRecordCursor(const CRecordCursor& other) {
    const MSectionLock lock(other.lock_);
    table_ = other.table_;
    cursor_ = other.cursor_;
    path_ = other.path_;
}

Result CRecordCursor::Open(std::string_view path) {
    const MSectionLock lock(lock_);
    // Cleared before loading, so a failure can't leave the former file's records under the new
    // path.
    table_.Clear();
    cursor_ = 0;
    path_ = path;
    return Reload();
}

Result CRecordCursor::Reload() {
    const MSectionLock lock(lock_);
    spare_.Clear();
    const Result result = Load(path_, spare_);
    // Also leaves here for kNothingNew, with table and cursor untouched.
    if (result != kSuccess) return result;
    // The former table becomes the spare one, so its memory serves the next load.
    std::swap(table_, spare_);
    cursor_ = 0;
    return kSuccess;
}

void CRecordCursor::Close() {
    const MSectionLock lock(lock_);
    // Assigning alone would leave a string its memory.
    std::exchange(table_, {});
    std::exchange(spare_, {});
    cursor_ = 0;
    path_.clear();
}

MDateTime CRecordCursor::GetFileTime() const {
    const MSectionLock lock(lock_);
    return table_.fileTime;
}

int CRecordCursor::GetDate() const {
    const MSectionLock lock(lock_);
    return table_.date;
}

// Gives success for an empty table as well; the cursor then stays where it was. The same holds for
// Last.
int CRecordCursor::First() {
    GoTo(0);
    return kSuccess;
}

int CRecordCursor::Last() {
    const MSectionLock lock(lock_);
    GoTo(table_.recordCount - 1);
    return kSuccess;
}

// From a cursor behind the table, say 2 of 2 records, this reaches record 1, the last one. From
// record 0 it gives -1 and stays.
int CRecordCursor::Prev() {
    const MSectionLock lock(lock_);
    return GoTo(cursor_ - 1);
}

int CRecordCursor::Next() {
    const MSectionLock lock(lock_);
    return GoTo(cursor_ + 1);
}

int CRecordCursor::GoTo(int record) {
    const MSectionLock lock(lock_);
    // Checked before the cursor is set, so a refused move never changes it. Prev, Next and
    // FindRecord rely on that.
    if (record < 0 || record >= table_.recordCount) return kOutsideTable;
    cursor_ = record;
    return kSuccess;
}

int CRecordCursor::GetRecordCount() const {
    const MSectionLock lock(lock_);
    return table_.recordCount;
}

int CRecordCursor::GetFieldCount() const {
    const MSectionLock lock(lock_);
    return static_cast<int>(table_.fields.size());
}

int CRecordCursor::FindField(std::string_view name) const {
    const MSectionLock lock(lock_);
    if (table_.fields.empty()) return kNotReadable;
    // Both names are cut to the same length before comparing; of fields that agree so far, the
    // first is found.
    const auto found =
        std::ranges::find(table_.fields, name.substr(0, kNameLengthThatCounts), [](const FieldLayout& field) {
            return std::string_view(field.name).substr(0, kNameLengthThatCounts);
        });
    return found == table_.fields.end() ? kNoSuchField : static_cast<int>(found - table_.fields.begin());
}

// The caller holds the lock. A negative index becomes huge by the cast and is refused with those
// too large.
int CRecordCursor::GetText(int field, std::string_view& text) const {
    const std::string_view record = table_.Record(cursor_);
    if (record.empty() || static_cast<size_t>(field) >= table_.fields.size()) return kNotReadable;
    text = TableRow(record, table_.fields).Text(field);
    // TableRow gives an empty text for a field that reaches beyond the record; the width tells
    // that apart from a field of blanks.
    return text.size() == table_.fields[field].width ? kSuccess : kNotReadable;
}

// Holds the lock over both steps, so that no load can come between finding the index and using it.
// FindField is virtual: the codes passed on are the derived class's.
template <class Read>
int CRecordCursor::ReadByName(std::string_view name, Read read) const {
    const MSectionLock lock(lock_);
    const int field = FindField(name);
    return Failed(field) ? field : read(field);
}

int CRecordCursor::GetFieldString(int field, char* buffer, int capacity) const {
    const MSectionLock lock(lock_);
    std::string_view text;
    // A field that doesn't fit is refused, not cut, and the buffer stays as it was.
    if (Failed(GetText(field, text)) || capacity < std::ssize(text)) return kNotReadable;
    // copy gives the number of bytes written, so the zero byte goes right behind them: a field of
    // width 8 needs a capacity of 8 and a buffer of 9.
    buffer[text.copy(buffer, text.size())] = '\0';
    return static_cast<int>(text.size());
}

int CRecordCursor::GetFieldString(std::string_view name, char* buffer, int capacity) const {
    return ReadByName(name, [&](int field) { return GetFieldString(field, buffer, capacity); });
}

int CRecordCursor::GetFieldInt(int field, int& value) const {
    const MSectionLock lock(lock_);
    std::string_view text;
    const int result = GetText(field, text);
    // The caller's value is left alone when the field can't be read.
    if (!Failed(result)) value = common::ParseInt(text);
    return result;
}

int CRecordCursor::GetFieldInt(std::string_view name, int& value) const {
    return ReadByName(name, [&](int field) { return GetFieldInt(field, value); });
}

int CRecordCursor::GetFieldDouble(int field, double& value) const {
    const MSectionLock lock(lock_);
    std::string_view text;
    const int result = GetText(field, text);
    if (!Failed(result)) value = common::ParseDouble(text);
    return result;
}

int CRecordCursor::GetFieldDouble(std::string_view name, double& value) const {
    return ReadByName(name, [&](int field) { return GetFieldDouble(field, value); });
}

int CRecordCursor::GetFieldInt(int field) const {
    const MSectionLock lock(lock_);
    return GetRow(cursor_).Int(field);
}

int CRecordCursor::GetFieldInt(std::string_view name) const {
    const MSectionLock lock(lock_);
    // An unknown name gives a negative index, which the row reads as an empty field and so as 0.
    return GetFieldInt(FindField(name));
}

double CRecordCursor::GetFieldDouble(int field) const {
    const MSectionLock lock(lock_);
    return GetRow(cursor_).Double(field);
}

double CRecordCursor::GetFieldDouble(std::string_view name) const {
    const MSectionLock lock(lock_);
    return GetFieldDouble(FindField(name));
}

// Moves the cursor as it searches: after a miss it stands on the last record, not where it was. An
// empty text matches the first record whose field can be read.
int CRecordCursor::FindRecord(int field, std::string_view text) {
    const MSectionLock lock(lock_);
    for (int record = 0; !Failed(GoTo(record)); ++record) {
        std::string_view held;
        if (!Failed(GetText(field, held)) && held.starts_with(text)) return kSuccess;
    }
    return 0;
}

int CRecordCursor::FindRecord(std::string_view name, std::string_view text) {
    const MSectionLock lock(lock_);
    return FindRecord(FindField(name), text);
}

// The row points into the table's own text and fields, and the lock is released on return; it no
// longer guards what the row reads.
TableRow CRecordCursor::GetRow(int record) const {
    const MSectionLock lock(lock_);
    return {table_.Record(record), table_.fields};
}

}  // namespace transcoder
