// For tests, benchmarks and the sample: the contents of the exchanges' table files, made from the texts of
// their fields. Texts stand left and numbers right in a field; what a row doesn't give is blank.
#pragma once

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "common/dbf.h"
#include "common/text.h"
#include "transcoder/readers/csi_index_reader.h"
#include "transcoder/readers/national_debt.h"

namespace transcoder {

// Texts by the names of their fields.
using NamedRow = std::map<std::string, std::string>;

inline std::string PadField(const FieldLayout& field, const std::string& text) {
    if (text.size() > field.width) throw std::invalid_argument("too long for " + field.name + ": " + text);
    const std::string blanks(field.width - text.size(), ' ');
    return field.type == 'N' ? blanks + text : text + blanks;
}

// As the exchanges write a number or a day without a meaning.
inline std::string MakeZero(const FieldLayout& field) {
    if (field.type == 'D') return std::string(field.width - 1, ' ') + '0';
    const std::string zero = common::Format("%.*f", field.decimals, 0.0);
    return zero.size() > field.width ? zero.substr(1) : zero;
}

// Adds those that the row doesn't name.
inline NamedRow WithZeros(const std::vector<FieldLayout>& fields, NamedRow row) {
    for (const FieldLayout& field : fields)
        if (field.type != 'C') row.emplace(field.name, MakeZero(field));
    return row;
}

// What stands before so many records. The offsets of the fields don't matter.
inline std::string MakeDbfHead(const std::vector<FieldLayout>& fields, size_t recordCount) {
    common::DbfHeader header{
        .version = 3, .recordCount = static_cast<uint32_t>(recordCount), .recordLength = 1};
    common::DbfFields descriptors;
    for (const FieldLayout& field : fields) {
        descriptors.push_back({.type = field.type,
                               .offset = header.recordLength,
                               .length = static_cast<uint8_t>(field.width),
                               .decimals = field.decimals});
        field.name.copy(descriptors.back().name, sizeof(descriptors.back().name));
        header.recordLength += field.width;
    }
    return common::MakeDbfHead(header, descriptors);
}

inline std::string MakeDbfRecord(const std::vector<FieldLayout>& fields,
                                 const std::vector<std::string>& row) {
    std::string record = " ";
    for (size_t i = 0; i < fields.size(); ++i) record += PadField(fields[i], i < row.size() ? row[i] : "");
    return record;
}

// What the row doesn't name is blank.
inline std::string MakeDbfRecord(const std::vector<FieldLayout>& fields, const NamedRow& row) {
    std::vector<std::string> texts;
    size_t found = 0;
    for (const FieldLayout& field : fields) {
        const auto text = row.find(field.name);
        found += text != row.end();
        texts.push_back(text == row.end() ? "" : text->second);
    }
    if (found != row.size()) throw std::invalid_argument("a row names a field that doesn't exist");
    return MakeDbfRecord(fields, texts);
}

// No end mark follows the records; the exchanges' tables may have one.
inline std::string MakeDbf(const std::vector<FieldLayout>& fields,
                           const std::vector<std::vector<std::string>>& rows) {
    std::string file = MakeDbfHead(fields, rows.size());
    for (const std::vector<std::string>& row : rows) file += MakeDbfRecord(fields, row);
    return file;
}

// With CR LF. The first field is the kind of record, unless the row gives one.
inline std::string MakeBarLine(const std::vector<FieldLayout>& fields, const std::string& kind,
                               NamedRow row) {
    row.emplace(fields.front().name, kind);
    std::string line;
    for (const FieldLayout& field : fields)
        line += (line.empty() ? "" : "|") + PadField(field, row[field.name]);
    if (row.size() != fields.size()) throw std::invalid_argument("a row names a field that doesn't exist");
    return line + "\r\n";
}

inline std::string MakeCsiFile(int date, const std::vector<NamedRow>& rows) {
    std::string file = common::Format("02|%08d|%08d|093000|%10zu\r\n", date, date, rows.size());
    for (const NamedRow& row : rows) file += MakeBarLine(CsiIndexFields(), "01", row);
    return file;
}

// Ends the header and the records of a pre-issue file with their check sum.
inline std::string WithPreIssueTrailer(std::string file) {
    file += "TRAILER|";
    uint8_t sum = 0;
    for (const char byte : file) sum += byte;
    return file + common::Format("%03d\r\n", sum);
}

inline std::string MakePreIssueFile(int date, const std::vector<NamedRow>& rows) {
    std::string body;
    for (const NamedRow& row : rows) body += MakeBarLine(PreIssueFields(), "MD101", row);
    return WithPreIssueTrailer(
        common::Format("HEADER|BTH1.00 |%10zu|%5zu|       1|XSHG01|%08d-09:30:00.000|0|E111    \r\n",
                       body.size(), rows.size(), date) +
        body);
}

}  // namespace transcoder
