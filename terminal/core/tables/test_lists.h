// For tests of lists.
#pragma once

#include "terminal/core/tables/test_tables.h"

namespace terminal {

// Set apart by blanks.
inline std::string CodesOf(const QuoteTables& tables, std::span<const StockRef> stocks) {
    std::string codes;
    for (const StockRef stock : stocks) codes += (codes.empty() ? "" : " ") + tables.QuoteOf(stock).code;
    return codes;
}

// So many codes from the first on, each named "N" and its place.
inline std::vector<std::string> NumberedSecurities(int firstCode, int count) {
    std::vector<std::string> securities;
    for (int i = 0; i < count; ++i) securities.push_back(common::Format("%06d N%d", firstCode + i, i));
    return securities;
}

// Each category has one security. Its code is the market's digit and its category, as "100008".
inline void MakeCategories(QuoteTables& tables, int market, int count) {
    std::vector<MadeCategory> made;
    for (int i = 0; i < count; ++i)
        made.push_back({common::Format("M%dC%d", market, i), {common::Format("%d%05d", market, i)}});
    MakeMarket(tables, market, made);
}

}  // namespace terminal
