#include "common/dbf.h"

#include <algorithm>
#include <functional>

#include "common/text.h"

namespace common {

namespace {

template <class Equal>
int FindField(const DbfFields& fields, std::string_view name, Equal equal) {
    const auto found = std::find_if(fields.begin(), fields.end(), [&](const DbfFieldDescriptor& field) {
        return equal(FieldText({field.name, sizeof(field.name)}), name.substr(0, sizeof(field.name)));
    });
    return found == fields.end() ? -1 : static_cast<int>(found - fields.begin());
}

bool LiesWithin(size_t recordLength, const DbfFieldDescriptor& field) {
    return field.offset <= recordLength && field.length <= recordLength - field.offset;
}

}  // namespace

size_t DbfFieldCount(const DbfHeader& header) {
    if (header.headerLength < sizeof(DbfHeader)) return 0;
    return (header.headerLength - sizeof(DbfHeader)) / sizeof(DbfFieldDescriptor);
}

DbfFields ReadDbfFields(Bytes descriptors) {
    DbfFields fields(descriptors.size() / sizeof(DbfFieldDescriptor));
    ByteReader reader(descriptors);
    uint32_t offset = 1;  // behind the deletion mark
    for (DbfFieldDescriptor& field : fields) {
        field = reader.Read<DbfFieldDescriptor>();
        field.offset = offset;
        offset += field.length;
    }
    return fields;
}

std::string MakeDbfHead(DbfHeader header, const DbfFields& fields) {
    header.headerLength =
        static_cast<uint16_t>(sizeof(DbfHeader) + fields.size() * sizeof(DbfFieldDescriptor) + 1);
    std::string head(TextOf(RecordBytes(header)));
    for (const DbfFieldDescriptor& field : fields) head += TextOf(RecordBytes(field));
    return head += kDbfHeaderEnd;
}

int FindDbfField(const DbfFields& fields, std::string_view name) {
    return FindField(fields, name, std::equal_to<>());
}

int FindDbfFieldNoCase(const DbfFields& fields, std::string_view name) {
    return FindField(fields, name, EqualNoCase);
}

std::optional<std::string_view> GetDbfField(std::string_view record, const DbfFieldDescriptor& field) {
    if (!LiesWithin(record.size(), field)) return std::nullopt;
    return record.substr(field.offset, field.length);
}

bool SetDbfField(std::span<char> record, const DbfFieldDescriptor& field, std::string_view text) {
    if (!LiesWithin(record.size(), field)) return false;
    const std::span<char> target = record.subspan(field.offset, field.length);
    std::fill(target.begin(), target.end(), ' ');
    Cut(text, target.size()).copy(target.data(), target.size());
    return true;
}

}  // namespace common
