// For sources that know a security before they have a quote of it: records that only list it, and the
// securities of a market's latest opening from its name table.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "transcoder/market/categories.h"
#include "transcoder/market/quote_record.h"

namespace transcoder {

// As the market has loaded them; null before it has.
std::shared_ptr<const CategoryTable> CategoriesOf(MarketHost& host, int market);

// The code in a field of six characters, without its padding. Empty when it isn't printable.
std::string_view PrintableCode(const char (&field)[6]);

// Without a mark and without a quote. Price unit and lot are those of the category.
QuoteRecord ListSecurity(const CategoryTable& categories, int category, std::string_view code,
                         std::string_view name);

// Of the market that the categories belong to. Empty when the table is missing, and when any of its records
// is no security of this market.
std::vector<QuoteRecord> ReadNameTable(const EngineSettings& settings, const CategoryTable& categories);

// Several sources may publish for one market, and it needs room for the largest.
void PublishStockCount(MarketHost& host, int market, int count);

}  // namespace transcoder
