// The report tables that an outside provider drops into the data tree.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// The provider of the company texts: its users have the tables too.
constexpr char kReportProvider[] = "DEVIRO";

struct ReportEntry {
    std::string name;
    std::string description;
    int number = 0;
};

struct ReportColumn {
    // Any other type is text, aligned left.
    static constexpr char kLiveQuote = '0';
    static constexpr char kNumber = '2';

    bool IsCode() const { return type == kLiveQuote && field == "code"; }

    char type = 0;
    std::string title;
    // A field of the table, or the key of a live quote.
    std::string field;
    // Of the palette.
    int colour = 0;
    // In bytes of text; the title fits.
    int width = 0;
    int decimals = 0;
};

struct ReportRow {
    // One for each column; those of live quotes are empty.
    std::vector<std::string> cells;
    std::optional<StockRef> stock;
};

// At most 24 entries, 10 columns and 300 rows; none without their file.
std::vector<ReportEntry> LoadReportMenu();
std::vector<ReportColumn> LoadReportTitles(int report);
std::vector<ReportRow> LoadReportTable(const QuoteTables& tables, const std::vector<ReportColumn>& columns,
                                       int report);

class ReportDate {
public:
    // Whether the tables are at most 14 days older than the clock's day. Their date is read once; until it
    // can be read they count as current.
    bool IsReportDateCurrent();

private:
    std::optional<int32_t> date_;
};

}  // namespace terminal
