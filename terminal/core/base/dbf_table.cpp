#include "terminal/core/base/dbf_table.h"

#include "terminal/core/base/read_watch.h"

namespace terminal {

std::optional<DbfTable> DbfTable::DbfOpen(const std::string& path) {
    DbfTable table;
    if (platform::Failed(ReadSharedFile(path, table.content_))) return {};
    if (table.ReadHead()) return table;
    ReadWatch::NoteUnread({path, [](const std::string& cut) { return DbfOpen(cut).has_value(); }});
    return {};
}

bool DbfTable::ReadHead() {
    constexpr size_t kHeadWithoutFields = sizeof(common::DbfHeader) + sizeof(common::kDbfHeaderEnd);
    common::ByteReader reader(common::BytesOf(content_));
    header_ = reader.Read<common::DbfHeader>();
    if (header_.headerLength < kHeadWithoutFields || header_.recordLength == 0) return false;
    const size_t length = header_.headerLength + size_t{header_.recordCount} * header_.recordLength;
    if (content_.size() != length && content_.size() != length + sizeof(common::kDbfFileEnd)) return false;

    fields_ = common::ReadDbfFields(reader.Take(header_.headerLength - kHeadWithoutFields));
    return fields_.empty() || fields_.back().offset + fields_.back().length <= header_.recordLength;
}

std::string_view DbfTable::DbfGetField(int row, int field) const {
    if (row < 1 || row > RowCount() || field < 0 || field > std::ssize(fields_)) return {};
    const size_t start = header_.headerLength + static_cast<size_t>(row - 1) * header_.recordLength;
    const std::string_view record = std::string_view(content_).substr(start, header_.recordLength);
    return field == 0 ? record.substr(0, 1) : *common::GetDbfField(record, fields_[field - 1]);
}

std::string_view DbfTable::DbfGetField(int row, std::string_view name) const {
    const int field = DbfFieldNumber(name);
    return field == 0 ? std::string_view() : DbfGetField(row, field);
}

}  // namespace terminal
