#include "terminal/core/config/reports.h"

#include <algorithm>

#include "common/text.h"
#include "platform/clock.h"
#include "terminal/core/base/dates.h"
#include "terminal/core/base/dbf_table.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/read_watch.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

constexpr TextField kNameField{.bytes = 18};

std::string ReportPath(std::string_view name) { return DataPath("ZADA\\HDBB\\").append(name); }

std::optional<TextScanner> OpenReportText(std::string_view name) {
    return TextScanner::Open(ReportPath(name), TextScanner::Mode::kRaw);
}

// A line as "涨幅,2,ZF,14,8.2".
ReportColumn ReadColumn(TextScanner& text) {
    ReportColumn column;
    column.title = text.ReadField(kNameField);
    column.type = text.ReadField({.bytes = 2})[0];
    column.field = text.ReadField({.bytes = 11});
    column.colour = common::ParseInt(text.ReadField({.bytes = 3}));
    const std::string size = text.ReadField({.end = '\n', .bytes = 6});
    const std::vector<std::string_view> numbers = common::Split(size, '.');
    column.width = std::clamp<int>(common::ParseInt(numbers[0]), column.title.size(), UINT8_MAX);
    if (column.type == ReportColumn::kNumber && numbers.size() > 1)
        column.decimals = std::max(common::ParseInt(numbers[1].substr(0, 2)), 0);
    return column;
}

std::string CopyNonBlank(std::string_view text) {
    constexpr size_t kCellBytes = 20;
    return std::string(common::Cut(WithoutBlanks(text), kCellBytes));
}

// Of a cell as "0,600000".
std::optional<StockRef> FindStockOfCell(const QuoteTables& tables, std::string_view cell) {
    if (cell.size() < 2) return {};
    return tables.FindSecurityByCode(cell[0] - '0', cell.substr(2));
}

}  // namespace

std::vector<ReportEntry> LoadReportMenu() {
    constexpr size_t kMostEntries = 24;
    constexpr size_t kLeastNameBytes = 4;
    auto text = OpenReportText("HDBBMENU.TXT");
    std::vector<ReportEntry> entries;
    while (text && !text->AtEnd() && entries.size() < kMostEntries) {
        const ReportEntry entry{text->ReadField(kNameField), text->ReadField({.bytes = 40}),
                                common::ParseInt(text->ReadField({.end = '\n', .bytes = 5}))};
        if (entry.name.size() >= kLeastNameBytes) entries.push_back(entry);
    }
    return entries;
}

std::vector<ReportColumn> LoadReportTitles(int report) {
    constexpr size_t kMostColumns = 10;
    constexpr size_t kLeastTitleBytes = 2;
    auto text = OpenReportText(common::Format("HBT%04d.TXT", report));
    std::vector<ReportColumn> columns;
    while (text && !text->AtEnd() && columns.size() < kMostColumns)
        if (const ReportColumn column = ReadColumn(*text); column.title.size() >= kLeastTitleBytes)
            columns.push_back(column);
    return columns;
}

std::vector<ReportRow> LoadReportTable(const QuoteTables& tables, const std::vector<ReportColumn>& columns,
                                       int report) {
    constexpr int kMostRows = 300;
    const auto table = DbfTable::DbfOpen(ReportPath(common::Format("HBD%04d.DBF", report)));
    if (!table) return {};
    std::vector<ReportRow> rows(std::min(table->RowCount(), kMostRows));
    for (const ReportColumn& column : columns) {
        const int field = table->DbfFieldNumber(column.field);
        for (int number = 1; number <= std::ssize(rows); ++number) {
            ReportRow& row = rows[number - 1];
            std::string& cell = row.cells.emplace_back();
            if (column.type == ReportColumn::kLiveQuote && !column.IsCode()) continue;
            cell = field == 0 ? "NoData" : CopyNonBlank(table->DbfGetField(number, field));
            if (column.IsCode()) row.stock = FindStockOfCell(tables, cell);
        }
    }
    return rows;
}

bool ReportDate::IsReportDateCurrent() {
    constexpr int32_t kDateWithoutFile = 20000101;
    constexpr int kCurrentDays = 14;
    const auto read = [] {
        auto text = OpenReportText("HDBBTIME.TXT");
        return text ? text->ReadInt().value_or(0) : kDateWithoutFile;
    };
    if (!date_) date_ = IfAllWasRead(read);
    // The tables may be there.
    if (!date_) return true;
    const auto age = DateToDayCount(common::PackDateTime(*date_, 0),
                                    common::PackDateTime(platform::WallTime().Date8(), 0));
    // A date to come, or one that doesn't exist, has no age.
    return age.value_or(0) <= kCurrentDays;
}

}  // namespace terminal
