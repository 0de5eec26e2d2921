// How sources list their securities: what counts as a code, records that are no quote yet, and the securities
// of a market's latest opening from its name table.
#pragma once

#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "transcoder/market/day/categories.h"
#include "transcoder/market/source/quote_record.h"

namespace transcoder {

// As the market has loaded them; null before it has.
std::shared_ptr<const CategoryTable> CategoriesOf(MarketHost& host, int market);

// What messages call a source that reads files.
constexpr uint8_t FileSourceCode(int market) { return market == kShanghai ? 6 : 3; }

// The code in the first six characters of a field, without its padding. Empty unless it is letters and
// digits: codes become names of files.
std::string_view CodeOfField(std::string_view field);
inline std::string_view CodeOfField(const char (&field)[6]) {
    return CodeOfField(std::string_view(field, sizeof(field)));
}

// Without a mark and without a quote. Price unit and lot are those of the category.
QuoteRecord ListSecurity(const CategoryTable& categories, int category, std::string_view code,
                         std::string_view name);

constexpr char kNameTable[] = "nametbl";

// Of the market that the categories belong to. Of several such tables the latest one counts. Empty when it is
// missing, and when any of its records is no security of this market.
std::vector<QuoteRecord> ReadNameTable(const EngineSettings& settings, const CategoryTable& categories,
                                       std::initializer_list<const char*> names = {kNameTable});

// By code, as the market's latest quotes tell them, in the securities' own price units: the closes before a
// day, YYYYMMDD.
std::map<std::string, uint32_t, std::less<>> ReadClosesBefore(const EngineSettings& settings, int market,
                                                              int date);

// Several sources may publish for one market, and it needs room for the largest.
void PublishStockCount(MarketHost& host, int market, int count);

}  // namespace transcoder
