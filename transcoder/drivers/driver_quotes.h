// What the records of feed drivers become in the quote of their security. Each function gives the change mark
// to leave on it, 0 for that which it has.
#pragma once

#include "common/wire/driver_level2.h"
#include "transcoder/market/source/price_units.h"
#include "transcoder/market/source/quote_record.h"

namespace transcoder {

struct QuoteRules {
    int market;
    // Shanghai's category whose volumes come in shares and are kept in hundreds. Negative when there is none.
    int sharesCategory;
};

// The records of all tables and pushes begin with their code.
template <class Record>
std::string_view CodeOfRecord(const Record& record) {
    return common::RecordText(record).substr(0, sizeof(common::IndexRecord::code));
}

double VolumeOfStock(int64_t volume, const QuoteRules& rules, const QuoteRecord& quote);

int TakeRecord(const common::IndexRecord& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::StockSnapshotL1Record& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::StockSnapshotL2Record& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::AuctionRecord& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::StockStatusRecord& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::CircuitBreakerRecord& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::ExtCodeRecord& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::MarkRecord& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::FundNavRecord& record, const QuoteRules& rules, QuoteRecord& quote);
int TakeRecord(const common::RepoWeightRecord& record, const QuoteRules& rules, QuoteRecord& quote);

}  // namespace transcoder
