#include "transcoder/drivers/driver_quotes.h"

#include "common/datatree/markets.h"
#include "transcoder/market/markets.h"

namespace transcoder {
namespace {

constexpr char kMarked = '*';

// By one of the two price rules.
template <class Price>
void TakeDay(const common::IndexRecord& day, Price price, QuoteRecord& quote) {
    quote.prevClose = price(day.prevClose, quote);
    quote.open = price(day.open, quote);
    quote.high = price(day.high, quote);
    quote.low = price(day.low, quote);
    quote.last = price(day.last, quote);
    quote.amount = day.amount;
}

PriceLevel LevelOfStock(const common::DriverLevel& level, const QuoteRecord& quote) {
    return {PriceOfStock(level.price, quote), static_cast<double>(level.volume)};
}

void TakeMark(char mark, QuoteRecord& quote) { quote.haltFlag = mark == kMarked; }

}  // namespace

double VolumeOfStock(int64_t volume, const QuoteRules& rules, const QuoteRecord& quote) {
    if (quote.category != rules.sharesCategory) return static_cast<double>(volume);
    return static_cast<double>(volume / 100) + (volume % 100 > 50 ? 0.5 : 0);
}

int TakeRecord(const common::IndexRecord& record, const QuoteRules&, QuoteRecord& quote) {
    TakeDay(record, PriceInMilli, quote);
    quote.priceUnit = kMilliUnit;
    quote.volume = static_cast<double>(record.volume);
    return 1;
}

int TakeRecord(const common::StockSnapshotL1Record& record, const QuoteRules& rules, QuoteRecord& quote) {
    TakeDay(record.day, PriceOfStock, quote);
    quote.priceUnit = std::max(int32_t{quote.driverUnit}, kMilliUnit);
    quote.volume = VolumeOfStock(record.day.volume, rules, quote);
    quote.tradeCount = record.tradeCount;
    quote.limitUp = PriceOfStock(record.limitUp, quote);
    quote.limitDown = PriceOfStock(record.limitDown, quote);
    for (size_t i = 0; i < std::size(record.bids); ++i) {
        quote.bids[i] = LevelOfStock(record.bids[i], quote);
        quote.asks[i] = LevelOfStock(record.asks[i], quote);
    }
    const bool isFund = rules.market == kShanghai && quote.category == common::kShanghaiFunds;
    quote.refValue =
        static_cast<int32_t>(isFund ? PriceOfStock(record.refValue, quote)
                                    : static_cast<uint32_t>((uint64_t{record.refValue} + 50) / 100));
    return 1;
}

int TakeRecord(const common::StockStatusRecord& record, const QuoteRules&, QuoteRecord& quote) {
    std::ranges::copy(record.status, quote.status);
    return 1;
}

int TakeRecord(const common::CircuitBreakerRecord& record, const QuoteRules&, QuoteRecord& quote) {
    quote.status[0] = record.status;
    return 0;
}

int TakeRecord(const common::ExtCodeRecord& record, const QuoteRules&, QuoteRecord& quote) {
    TakeMark(record.mark, quote);
    return 0;
}

int TakeRecord(const common::MarkRecord& record, const QuoteRules&, QuoteRecord& quote) {
    TakeMark(record.mark, quote);
    return 0;
}

int TakeRecord(const common::FundNavRecord& record, const QuoteRules&, QuoteRecord& quote) {
    if (quote.classCode >= kLof && quote.classCode <= kEtf)
        quote.peRatio = static_cast<int32_t>(record.netValue / 100);
    return 0;
}

int TakeRecord(const common::RepoWeightRecord& record, const QuoteRules&, QuoteRecord& quote) {
    if (!IsRepo(CodeOfRecord(record))) return 0;
    quote.averageRate = record.rate;
    quote.averageRateChange = record.rateChange;
    quote.prevAverageRate = record.prevRate;
    quote.lastChange = record.lastChange;
    return 1;
}

}  // namespace transcoder
