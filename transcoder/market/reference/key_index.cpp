/*
 * Turns the exchange's text, lines of fields between bars, into the rows of "keyindex.dbf".
 * UpdateKeyIndexTable parses first and touches nothing when no row comes out. OpenTable then
 * creates a missing table, or copies the present one under the previous trading day's date before
 * opening it. Last, all records are replaced and the result of closing the table decides on
 * success.
 */
#include "transcoder/market/reference/key_index.h"

#include <algorithm>

#include "common/text.h"
#include "transcoder/base/dbf_table.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/market/day/holidays.h"
#include "transcoder/market/files/dated_backups.h"
#include "transcoder/market/files/reference_files.h"

namespace transcoder {

namespace {

// In the order of a line's fields.
constexpr common::DbfFieldDescriptor kFields[] = {
    {"ZSDM", 'C', 0, 6}, {"ZSMC", 'C', 0, 8},     {"YBSL", 'N', 0, 10}, {"SPDW", 'N', 0, 12, 2},
    {"YBJJ", 'C', 0, 8}, {"CJJE", 'N', 0, 12, 2}, {"PJGB", 'C', 0, 12}, {"ZSZ", 'C', 0, 12},
    {"BFZB", 'C', 0, 6}, {"JTSYL", 'C', 0, 8},    {"ZSJB", 'C', 0, 6},
};
// The field lengths add up to 100, and each DBF record starts with one byte for its deletion mark.
constexpr uint16_t kRecordLength = 101;
// The index of YBSL in kFields, the one field that is stored as an integer.
constexpr size_t kMemberCountField = 2;
constexpr size_t kLongestField = 12;

using Row = std::vector<std::string_view>;

// Bars too many are passed over. Where figures are missing, the others keep their columns.
std::vector<Row> ParseRows(std::string_view text) {
    // The rows are views into the text, which has to outlive them.
    std::vector<Row> rows;
    for (const std::string_view line : common::SplitLines(text)) {
        Row row = common::Split(line, '|');
        // Of the fields, those with something in them. A line of bars alone has none and is
        // skipped, as is a line without a bar.
        const auto filled = std::ssize(row) - std::ranges::count(row, "");
        if (filled == 0 || row.size() == 1) continue;
        // With at least 11 filled fields, empty ones can only be surplus bars. With fewer, an
        // empty field stands for a missing figure and has to hold its place.
        if (filled >= std::ssize(kFields)) std::erase(row, "");
        // Short rows are filled up with empty fields and long ones cut, so AppendRow can index
        // kFields by the row's positions.
        row.resize(std::size(kFields));
        rows.push_back(std::move(row));
    }
    return rows;
}

void AppendRow(MMemoryDbfFile& table, const Row& row) {
    table.AppendRecord();
    for (size_t i = 0; i < row.size(); ++i) {
        // "1234567890.12345" becomes "1234567890.1", 12 characters.
        const std::string_view text = common::Cut(row[i], kLongestField);
        if (i == kMemberCountField)
            table.SetFieldInt(kFields[i].name, common::ParseInt(text));
        else
            table.SetFieldString(kFields[i].name, text);
    }
}

// After a restart the table has today's figures already, and only the copy those before.
void KeepDatedCopy(const MarketContext& context, const std::string& path, int date) {
    const std::string folder = context.HistoryFolder();
    const std::string copy = folder + common::Format("keyindex_%08d.dbf", date);
    // A failed copy is reported but does not keep the table from being updated.
    if (!MFile::Exists(copy)) CheckWritten(context.host, kShanghai, copy, MFile::Copy(path, copy, true));
    for (const std::string& old :
         OutdatedBackups(folder + "keyindex_????????.dbf", Backups::kFiles, context.host.state.BACKUPDAYS))
        MFile::Delete(old);
}

int PreviousDate(const std::string& dataRoot, int date) {
    return GetPrevTradingDay(dataRoot, kShanghai, common::CalendarTimeOf(date)).Date8();
}

// True means that the table is open and may be refilled, be it new or old.
bool OpenTable(const MarketContext& context, const std::string& path, int date, MMemoryDbfFile& table) {
    if (!MFile::Exists(path)) {
        WriteLogFormat(kLogSystem, "[上海]市场处理重点指数时文件[%s]不存在,需要创建新文件", path.c_str());
        return CheckWritten(context.host, kShanghai, path, table.Create(path, kRecordLength, kFields));
    }
    KeepDatedCopy(context, path, date);
    const Result result = table.Open(path);
    // A wrong record count does no harm here, as the caller deletes all records anyway.
    if (!Failed(result) || result == kDbfBadRecordCount) return true;
    WriteLogFormat(kLogWarning, "[上海]市场处理重点指数时打开文件[%s]失败,代码[%s]", path.c_str(),
                   NumberAndWords(result).c_str());
    return false;
}

}  // namespace

std::string KeyIndexPath(const std::string& dataRoot, int date) {
    const std::string folder = ReadSetting(".\\netdrv.ini", "Path", "KeyIndexPath", "..");
    // For 20240305, a Tuesday, the previous trading day is 20240304, and 20240304 % 1000000 gives
    // "zsbx240304.txt".
    return folder.empty() ? ""
                          : folder + common::Format("\\zsbx%06d.txt", PreviousDate(dataRoot, date) % 1000000);
}

bool UpdateKeyIndexTable(const MarketContext& context, std::string_view text) {
    const std::string& dataRoot = context.host.settings.DATA;
    const int today = context.clock.Date();
    const std::vector<Row> rows = ParseRows(text);
    if (rows.empty()) {
        WriteLogFormat(kLogWarning, "[上海]市场处理重点指数时原始文件[%s]没有数据",
                       KeyIndexPath(dataRoot, today).c_str());
        return false;
    }

    const std::string path = context.HistoryFolder() + "keyindex.dbf";
    MMemoryDbfFile table;
    // The table still has the figures of the opening before, so its copy has to be made before the
    // records are deleted.
    if (!OpenTable(context, path, PreviousDate(dataRoot, today), table)) return false;
    table.DeleteAllRecords();
    for (const Row& row : rows) AppendRow(table, row);
    return CheckWritten(context.host, kShanghai, path, table.Close());
}

}  // namespace transcoder
