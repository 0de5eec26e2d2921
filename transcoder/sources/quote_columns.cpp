#include "transcoder/sources/quote_columns.h"

#include "common/text.h"
#include "transcoder/base/log.h"
#include "transcoder/sources/short_name.h"

namespace transcoder {

int TimeIn(const TableRow& row, int column) {
    return common::TrimRight(row.Text(column)).empty() ? -1 : row.Int(column);
}

QuoteColumns::QuoteColumns(const CRecordCursor& table, const QuoteColumnNames& names, VolumeRates rates)
    : rates_(rates) {
    const auto at = [&](std::string_view name) { return table.FindField(name); };
    at_ = {at(names.code),
           at(names.name),
           at(names.prevClose),
           at(names.open),
           at(names.high),
           at(names.low),
           at(names.last),
           at(names.volume),
           at(names.amount),
           {},
           {}};
    for (int i = 0; i < kFileLevelCount; ++i) {
        at_.bids[i] = {at(names.bids[i].price), at(names.bids[i].volume)};
        at_.asks[i] = {at(names.asks[i].price), at(names.asks[i].volume)};
    }
    for (const std::string_view name : {names.code, names.prevClose, names.last, names.volume})
        if (at(name) < 0) missing_ = name;
}

bool QuoteColumns::HasAll() const {
    if (!missing_.empty()) WriteLogOnceADay(kLogError, "行情文件没有字段[" + std::string(missing_) + "]");
    return missing_.empty();
}

void QuoteColumns::FillListing(const TableRow& row, QuoteRecord& quote) const {
    FixShortName(row.Text(at_.name), quote);
    quote.prevClose = PriceOf(row.Double(at_.prevClose), quote.priceUnit);
}

void QuoteColumns::FillTrading(const TableRow& row, QuoteRecord& quote) const {
    const auto price = [&](int column) { return PriceOf(row.Double(column), quote.priceUnit); };
    const auto level = [&](QuoteColumnSet<int>::Level columns) {
        return LevelOf(row.Double(columns.price), row.Double(columns.volume) * rates_.levels);
    };
    quote.open = price(at_.open);
    quote.high = price(at_.high);
    quote.low = price(at_.low);
    quote.last = price(at_.last);
    quote.volume = QuantityOf(row.Double(at_.volume) * rates_.total);
    quote.amount = QuantityOf(row.Double(at_.amount));
    if (quote.category == 0) return;
    for (int i = 0; i < kFileLevelCount; ++i) {
        quote.bids[i] = level(at_.bids[i]);
        quote.asks[i] = level(at_.asks[i]);
    }
}

}  // namespace transcoder
