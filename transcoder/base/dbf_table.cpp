#include "transcoder/base/dbf_table.h"

#include <algorithm>
#include <charconv>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/files.h"

namespace transcoder {

using common::kSuccess;

Result MMemoryDbfFile::Open(const MString& name) {
    if (const Result saved = Save(); Failed(saved)) return saved;
    Close();
    std::string content;
    if (const Result read = platform::ReadFile(name, content); Failed(read)) return read;
    name_ = name;
    return Load(content);
}

Result MMemoryDbfFile::Load(std::string_view content) {
    common::ByteReader reader(common::BytesOf(content));
    header_ = reader.Read<common::DbfHeader>();
    const common::Bytes descriptors =
        reader.Take(common::DbfFieldCount(header_) * sizeof(common::DbfFieldDescriptor));
    if (descriptors.empty() || header_.recordLength == 0) return kDbfBadHeader;
    fields_ = common::ReadDbfFields(descriptors);

    reader.Seek(header_.headerLength);
    if (!reader.Ok() || reader.Left() / header_.recordLength != header_.recordCount)
        return kDbfBadRecordCount;
    for (uint32_t i = 0; i < header_.recordCount; ++i) {
        records_.emplace_back(common::TextOf(reader.Take(header_.recordLength)));
    }
    First();
    return kSuccess;
}

Result MMemoryDbfFile::Create(const MString& name, uint16_t recordLength,
                              std::span<const common::DbfFieldDescriptor> fields) {
    if (recordLength == 0 || fields.empty()) return kDbfBufferTooSmall;
    if (const Result saved = Save(); Failed(saved)) return saved;
    Close();
    if (platform::Exists(name)) return platform::kExists;
    const common::CalendarTime today = platform::WallTime();
    name_ = name;
    header_.version = 3;
    header_.year = static_cast<uint8_t>(today.year - 1900);
    header_.month = static_cast<uint8_t>(today.month);
    header_.day = static_cast<uint8_t>(today.day);
    header_.recordLength = recordLength;
    fields_ = common::ReadDbfFields(common::BytesOf(fields.data(), fields.size_bytes()));
    const Result written = Write();
    if (Failed(written)) Close();
    return written;
}

Result MMemoryDbfFile::Save() {
    if (!changed_ || records_.empty()) return kSuccess;
    return Write();
}

Result MMemoryDbfFile::Write() {
    header_.recordCount = static_cast<uint32_t>(records_.size());
    std::string content = common::MakeDbfHead(header_, fields_);
    content.reserve(content.size() + records_.size() * header_.recordLength + 1);
    for (const std::string& record : records_) content += record;
    content += common::kDbfFileEnd;
    const Result written = platform::ReplaceFile(name_, content);
    if (!Failed(written)) changed_ = false;
    return written;
}

Result MMemoryDbfFile::Close() {
    const Result saved = Save();
    DeleteAllRecords();
    fields_.clear();
    header_ = {};
    changed_ = false;
    return saved;
}

Result MMemoryDbfFile::First() {
    current_ = records_.begin();
    return HasRecord() ? kSuccess : kDbfNotLoaded;
}

Result MMemoryDbfFile::Last() {
    if (records_.empty()) return kDbfNotLoaded;
    current_ = std::prev(records_.end());
    return kSuccess;
}

Result MMemoryDbfFile::Next() {
    if (!HasRecord()) return kDbfNotLoaded;
    if (std::next(current_) == records_.end()) return 0;
    ++current_;
    return kSuccess;
}

Result MMemoryDbfFile::Prev() {
    if (!HasRecord()) return kDbfNotLoaded;
    if (current_ == records_.begin()) return 0;
    --current_;
    return kSuccess;
}

Result MMemoryDbfFile::Go(int n) {
    if (Failed(First())) return kSuccess;
    for (int i = 0; i < n; ++i) {
        if (Next() == 0) return 0;
    }
    return kSuccess;
}

Result MMemoryDbfFile::SetCurrentRecord(RecordHandle record) {
    current_ = std::find_if(records_.begin(), records_.end(),
                            [record](const std::string& held) { return &held == record; });
    return kSuccess;
}

Result MMemoryDbfFile::MarkDeleted() {
    if (!HasRecord()) return kDbfNotLoaded;
    current_->front() = common::kDbfDeleted;
    changed_ = true;
    return kSuccess;
}

Result MMemoryDbfFile::AddRecord(Records::iterator next) {
    if (fields_.empty()) return kDbfNotLoaded;
    current_ = records_.emplace(next, header_.recordLength, ' ');
    changed_ = true;
    return kSuccess;
}

Result MMemoryDbfFile::DeleteAllRecords() {
    records_.clear();
    current_ = records_.end();
    return kSuccess;
}

Result MMemoryDbfFile::Locate(DbfFieldKey field, const char* text) {
    const Result index = IndexOf(field);
    if (Failed(index)) return index;
    const common::DbfFieldDescriptor& descriptor = fields_[index];
    std::string wanted = *current_;
    common::SetDbfField(wanted, descriptor, text);
    for (size_t i = 0; i < records_.size(); ++i) {
        if (common::GetDbfField(*current_, descriptor) == common::GetDbfField(wanted, descriptor))
            return kSuccess;
        if (++current_ == records_.end()) current_ = records_.begin();
    }
    return kDbfNoMatch;
}

Result MMemoryDbfFile::FindField(const char* name) const {
    if (fields_.empty()) return kDbfNotLoaded;
    const int index = common::FindDbfFieldNoCase(fields_, name);
    return index < 0 ? kDbfNoField : index;
}

Result MMemoryDbfFile::IndexOf(DbfFieldKey field) const {
    Result index = field.index;
    if (field.name) {
        index = FindField(field.name);
        if (Failed(index)) return index;
    }
    if (!HasRecord()) return kDbfNotLoaded;
    if (static_cast<size_t>(index) >= fields_.size()) return kDbfNoField;
    return common::GetDbfField(*current_, fields_[index]) ? index : kDbfNoField;
}

Result MMemoryDbfFile::GetText(DbfFieldKey field, std::string_view& text) const {
    const Result index = IndexOf(field);
    if (Failed(index)) return index;
    text = *common::GetDbfField(*current_, fields_[index]);
    return kSuccess;
}

Result MMemoryDbfFile::GetFieldData(DbfFieldKey field, char* buffer, uint16_t size) const {
    std::string_view text;
    if (const Result result = GetText(field, text); Failed(result)) return result;
    if (size < text.size()) return kDbfBufferTooSmall;
    std::fill_n(buffer, size, '\0');
    text.copy(buffer, text.find_last_not_of(' ') + 1);
    return static_cast<Result>(text.size());
}

Result MMemoryDbfFile::GetFieldInt(DbfFieldKey field, int& value) const {
    std::string_view text;
    if (const Result result = GetText(field, text); Failed(result)) return result;
    value = common::ParseInt(text);
    return kSuccess;
}

Result MMemoryDbfFile::GetFieldDouble(DbfFieldKey field, double& value) const {
    std::string_view text;
    if (const Result result = GetText(field, text); Failed(result)) return result;
    value = common::ParseDouble(text);
    return kSuccess;
}

int MMemoryDbfFile::GetFieldInt(DbfFieldKey field) const {
    int value = 0;
    GetFieldInt(field, value);
    return value;
}

double MMemoryDbfFile::GetFieldDouble(DbfFieldKey field) const {
    double value = 0;
    GetFieldDouble(field, value);
    return value;
}

Result MMemoryDbfFile::SetFieldString(DbfFieldKey field, std::string_view text) {
    const Result index = IndexOf(field);
    if (Failed(index)) return index;
    common::SetDbfField(*current_, fields_[index], text);
    changed_ = true;
    return kSuccess;
}

Result MMemoryDbfFile::SetFieldInt(DbfFieldKey field, int value) {
    return SetFieldString(field, std::to_string(value));
}

Result MMemoryDbfFile::SetFieldFloat(DbfFieldKey field, float value) {
    char text[64];  // the largest one has 39 digits before the point
    const auto end = std::to_chars(text, std::end(text), double{value}, std::chars_format::fixed, 6).ptr;
    return SetFieldString(field, {text, end});
}

}  // namespace transcoder
