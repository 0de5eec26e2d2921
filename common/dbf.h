// Tables of the dBASE III format: a header, one descriptor for each field and an end mark, then records of
// equal length, each a deletion mark followed by the texts of its fields. What is wrong with a table is the
// reader's to say: this file only knows where things lie and never looks beyond a record.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"

namespace common {

constexpr char kDbfDeleted = '*';
constexpr char kDbfHeaderEnd = 0x0D;
constexpr char kDbfFileEnd = 0x1A;

#pragma pack(push, 1)

struct DbfHeader {
    uint8_t version = 0;
    uint8_t year = 0;  // less 1900 in most tables
    uint8_t month = 0;
    uint8_t day = 0;
    uint32_t recordCount = 0;
    uint16_t headerLength = 0;
    uint16_t recordLength = 0;
    uint8_t reserved[20] = {};
};
static_assert(sizeof(DbfHeader) == 32);

struct DbfFieldDescriptor {
    char name[11] = {};
    char type = 0;
    uint32_t offset = 0;  // in the record
    uint8_t length = 0;
    uint8_t decimals = 0;
    uint8_t reserved[14] = {};
};
static_assert(sizeof(DbfFieldDescriptor) == 32);

#pragma pack(pop)

using DbfFields = std::vector<DbfFieldDescriptor>;

// A field by its index, 0 for the first one, or by its name.
struct DbfFieldKey {
    DbfFieldKey(int fieldIndex) : index(fieldIndex) {}
    DbfFieldKey(const char* fieldName) : name(fieldName) {}

    int index = 0;
    const char* name = nullptr;
};

// How many whole descriptors have room between the header and the first record.
size_t DbfFieldCount(const DbfHeader& header);
// The descriptors with their offsets computed, whatever the bytes hold there.
DbfFields ReadDbfFields(Bytes descriptors);
// All that stands in front of the first record. The header's length is set here.
std::string MakeDbfHead(DbfHeader header, const DbfFields& fields);

// The first field of the name, of which only 11 characters count; -1 when there is none.
int FindDbfField(const DbfFields& fields, std::string_view name);
int FindDbfFieldNoCase(const DbfFields& fields, std::string_view name);

// The field as it stands, with its blanks; nothing when it does not lie within the record.
std::optional<std::string_view> GetDbfField(std::string_view record, const DbfFieldDescriptor& field);
// Cuts the text to the whole characters that fit, fills up with blanks. False when the field does not lie
// within the record.
bool SetDbfField(std::span<char> record, const DbfFieldDescriptor& field, std::string_view text);

}  // namespace common
