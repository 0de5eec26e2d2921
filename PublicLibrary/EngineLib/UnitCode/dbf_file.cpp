#include "PublicLibrary/EngineLib/UnitCode/dbf_file.h"

#include "platform/files.h"

namespace engine {

namespace {

template <class Number>
Result ReadNumber(const MRDbFile& table, common::DbfFieldKey field, Number (*parse)(const char*),
                  Number& value) {
    char text[UINT8_MAX + 1];
    if (const Result result = table.GetFieldText(field, text, sizeof(text)); Failed(result)) return result;
    value = parse(text);
    return kSuccess;
}

}  // namespace

Result MRDbFile::Open(const platform::Path& path) {
    const MLocalSection hold(&section_);
    Close();
    path_ = path;
    return Reload();
}

Result MRDbFile::Reload() {
    const MLocalSection hold(&section_);
    std::string content;
    if (const Result result = platform::ReadFile(path_, content); Failed(result)) return result;
    common::ByteReader reader(common::BytesOf(content));
    auto header = reader.Read<common::DbfHeader>();
    const size_t fieldCount = common::DbfFieldCount(header);
    if (fieldCount == 0 || header.recordLength == 0) return kDbfBadHeader;
    const common::Bytes descriptors = reader.Take(fieldCount * sizeof(common::DbfFieldDescriptor));
    if (!reader.Ok()) return kDbfFieldsCut;

    common::DbfFields fields = common::ReadDbfFields(descriptors);
    if (fields_.empty()) {
        recordsAtOpen_ = header.recordCount;
    } else {
        if (common::TextOf(common::ArrayBytes(fields)) != common::TextOf(common::ArrayBytes(fields_)) ||
            header.recordLength != header_.recordLength)
            return kDbfFieldsChanged;
        if (recordsAtOpen_ == 0 && header.recordCount > 0) return kDbfBadHeader;
        header.recordCount = std::min<uint32_t>(header.recordCount, recordsAtOpen_);
    }
    reader.Seek(header.headerLength);
    const common::Bytes records = reader.Take(size_t{header.recordLength} * header.recordCount);
    if (!reader.Ok()) return kDbfRecordsCut;

    header_ = header;
    fields_ = std::move(fields);
    records_ = common::TextOf(records);
    current_ = 0;
    return kSuccess;
}

void MRDbFile::Close() {
    const MLocalSection hold(&section_);
    path_ = {};
    header_ = {};
    fields_.clear();
    records_.clear();
    current_ = 0;
}

common::DbfHeader MRDbFile::GetHeader() const {
    const MLocalSection hold(&section_);
    return header_;
}

Result MRDbFile::GetFieldText(common::DbfFieldKey field, char* buffer, size_t size) const {
    const MLocalSection hold(&section_);
    int index = field.index;
    if (field.name) {
        if (!HasRecord()) return kNoRecord;
        index = common::FindDbfField(fields_, field.name);
        if (index < 0) return kDbfNoField;
    }
    if (fields_.empty()) return kNotInitialised;
    if (!HasRecord()) return kNoRecord;
    if (index < 0 || static_cast<size_t>(index) >= fields_.size()) return kBadArgument;
    const size_t length = header_.recordLength;
    const auto text =
        common::GetDbfField(std::string_view(records_).substr(current_ * length, length), fields_[index]);
    if (!text || text->size() >= size) return kBadArgument;
    buffer[text->copy(buffer, size)] = '\0';
    return static_cast<Result>(text->size());
}

Result MRDbFile::GetFieldUInt(common::DbfFieldKey field, uint32_t& value) const {
    return ReadNumber(*this, field, MString::StrToULong, value);
}

Result MRDbFile::GetFieldDouble(common::DbfFieldKey field, double& value) const {
    return ReadNumber(*this, field, MString::StrToDouble, value);
}

Result MRDbFile::First() {
    const MLocalSection hold(&section_);
    current_ = 0;
    return kSuccess;
}

Result MRDbFile::Last() {
    const MLocalSection hold(&section_);
    current_ = CountRecords() - 1;
    return kSuccess;
}

Result MRDbFile::Prev() {
    const MLocalSection hold(&section_);
    if (current_ <= 0) return kDbfAtFirst;
    --current_;
    return kSuccess;
}

Result MRDbFile::Next() {
    const MLocalSection hold(&section_);
    if (current_ + 1 >= CountRecords()) return kDbfAtLast;
    ++current_;
    return kSuccess;
}

Result MRDbFile::GoTo(int record) {
    const MLocalSection hold(&section_);
    if (record < 0 || record >= CountRecords()) return kBadArgument;
    current_ = record;
    return kSuccess;
}

int MRDbFile::GetRecordCount() const {
    const MLocalSection hold(&section_);
    return CountRecords();
}

int MRDbFile::GetFieldCount() const {
    const MLocalSection hold(&section_);
    return static_cast<int>(fields_.size());
}

}  // namespace engine
