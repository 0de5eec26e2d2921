// How a row of an exchange's DBF table becomes a quote record. Shanghai's and Shenzhen's tables differ in the
// names of their columns. A column that a table lacks counts as 0; without one that HasAll asks for, quotes
// would be false.
#pragma once

#include <array>
#include <string_view>

#include "transcoder/readers/record_cursor.h"
#include "transcoder/sources/file_numbers.h"

namespace transcoder {

template <class Column>
struct QuoteColumnSet {
    struct Level {
        Column price;
        Column volume;
    };
    Column code;
    Column name;
    Column prevClose;
    Column open;
    Column high;
    Column low;
    Column last;
    Column volume;
    Column amount;
    std::array<Level, kFileLevelCount> bids;
    std::array<Level, kFileLevelCount> asks;
};
using QuoteColumnNames = QuoteColumnSet<std::string_view>;

// What the volumes of a table are multiplied by to give shares.
struct VolumeRates {
    double total = 1;
    double levels = 1;
};

// HHMMSS, as a table's first row tells it; below 0 when nothing stands there, which is not midnight.
int TimeIn(const TableRow& row, int column);

// For the table as it is loaded now.
class QuoteColumns {
public:
    QuoteColumns(const CRecordCursor& table, const QuoteColumnNames& names, VolumeRates rates = {});

    // Codes, prices and volumes. What is missing stands in the error log.
    bool HasAll() const;

    std::string_view Code(const TableRow& row) const { return row.Text(at_.code); }
    // Name and previous close.
    void FillListing(const TableRow& row, QuoteRecord& quote) const;
    // The day's prices, volume and amount, and unless the record is an index's its five levels.
    void FillTrading(const TableRow& row, QuoteRecord& quote) const;

private:
    QuoteColumnSet<int> at_;
    VolumeRates rates_;
    std::string_view missing_;
};

}  // namespace transcoder
