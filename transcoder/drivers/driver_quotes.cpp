/*
 * Turns driver records into the fields of a quote, with one TakeRecord for each kind of record.
 * Snapshots go through TakeStock and, like index records, through TakeDay, which is given the
 * price rule. An index or snapshot whose volume is not possible is refused before a field is
 * written. The quote's category and code have to be set beforehand, as the volume rules depend on
 * them.
 */
#include "transcoder/drivers/driver_quotes.h"

#include "common/datatree/markets.h"
#include "transcoder/market/source/merge_steps.h"
#include "transcoder/market/source/quote_list.h"

namespace transcoder {
namespace {

constexpr char kMarked = '*';

// By one of the two price rules.
template <class Day, class Price>
void TakeDay(const Day& day, Price price, QuoteRecord& quote) {
    quote.prevClose = price(day.prevClose, quote);
    quote.open = price(day.open, quote);
    quote.high = price(day.high, quote);
    quote.low = price(day.low, quote);
    quote.last = price(day.last, quote);
    quote.amount = day.amount;
}

// A level's volume is kept as the driver gives it, whereas the day's goes through VolumeOfStock.
PriceLevel LevelOfStock(const common::DriverLevel& level, const QuoteRecord& quote) {
    return {PriceOfStock(level.price, quote), static_cast<double>(level.volume)};
}

// Takes a snapshot, whose day is a record of its own or the snapshot itself.
template <class Record, class Day>
void TakeStock(const Record& record, const Day& day, const QuoteRules& rules, QuoteRecord& quote) {
    TakeDay(day, PriceOfStock, quote);
    quote.volume = VolumeOfStock(day.volume, rules, quote);
    quote.tradeCount = record.tradeCount;
    quote.limitUp = PriceOfStock(record.limitUp, quote);
    quote.limitDown = PriceOfStock(record.limitDown, quote);
    // The record decides how many levels are written. Deeper ones of the quote stay as they are.
    for (size_t i = 0; i < std::size(record.bids); ++i) {
        quote.bids[i] = LevelOfStock(record.bids[i], quote);
        quote.asks[i] = LevelOfStock(record.asks[i], quote);
    }
}

// A fund's value is a price; any other comes in so many parts of the unit that is kept.
int32_t RefValueOf(uint32_t value, uint32_t parts, const QuoteRules& rules, const QuoteRecord& quote) {
    const bool isFund = rules.market == kShanghai && quote.category == common::kShanghaiFunds;
    // Rounds to the nearest: with 100 parts 1249 gives 12 and 1250 gives 13. The sum is made in 64
    // bits, as it could overflow near the top of 32.
    return static_cast<int32_t>(isFund ? PriceOfStock(value, quote)
                                       : static_cast<uint32_t>((uint64_t{value} + parts / 2) / parts));
}

// Any character but the marked one clears the flag again.
void TakeMark(char mark, QuoteRecord& quote) { quote.haltFlag = mark == kMarked; }

}  // namespace

double VolumeOfStock(int64_t volume, const QuoteRules& rules, const QuoteRecord& quote) {
    if (quote.category != rules.sharesCategory)
        return static_cast<double>(volume) * FeedUnit(rules.market, quote.Code());
    // Keeps halves: with a unit of 100, 12350 gives 123 and 12360 gives 123.5. A remainder of
    // exactly 50 adds nothing.
    return static_cast<double>(volume / kIndexUnit) + (volume % kIndexUnit > 50 ? 0.5 : 0);
}

int TakeRecord(const common::IndexRecord& record, const QuoteRules&, QuoteRecord& quote) {
    // Returns 0 with the quote untouched, so its figures and mark stay as they were.
    if (!IsPossibleVolume(static_cast<double>(record.volume), quote)) return 0;
    TakeDay(record, PriceInMilli, quote);
    quote.priceUnit = kMilliUnit;
    quote.volume = static_cast<double>(record.volume);
    return kDriverMark;
}

int TakeRecord(const common::StockSnapshotL1Record& record, const QuoteRules& rules, QuoteRecord& quote) {
    if (!IsPossibleVolume(static_cast<double>(record.day.volume), quote)) return 0;
    TakeStock(record, record.day, rules, quote);
    quote.refValue = RefValueOf(record.refValue, 100, rules, quote);
    return kDriverMark;
}

int TakeRecord(const common::StockSnapshotL2Record& record, const QuoteRules& rules, QuoteRecord& quote) {
    if (!IsPossibleVolume(static_cast<double>(record.volume), quote)) return 0;
    TakeStock(record, record, rules, quote);
    quote.avgBidPrice = PriceOfStock(record.allBids.price, quote);
    quote.avgAskPrice = PriceOfStock(record.allAsks.price, quote);
    quote.totalBidVolume = static_cast<double>(record.allBids.volume);
    quote.totalAskVolume = static_cast<double>(record.allAsks.volume);
    // Here the value comes in tenths of the kept unit: 1234 becomes 123, where 100 parts would
    // make it 12.
    const bool isFiner = rules.market == kShanghai && quote.category == common::kLongDayCategory;
    quote.refValue = RefValueOf(record.refValue, isFiner ? 10 : 100, rules, quote);
    return kDriverMark;
}

int TakeRecord(const common::AuctionRecord& record, const QuoteRules&, QuoteRecord& quote) {
    quote.SetAuction({PriceOfStock(record.price, quote), static_cast<double>(record.matched)},
                     static_cast<double>(record.leftToBuy), static_cast<double>(record.leftToSell));
    return kDriverMark;
}

int TakeRecord(const common::StockStatusRecord& record, const QuoteRules&, QuoteRecord& quote) {
    std::ranges::copy(record.status, quote.status);
    return kDriverMark;
}

int TakeRecord(const common::CircuitBreakerRecord& record, const QuoteRules&, QuoteRecord& quote) {
    // Replaces the first status character alone and leaves the others.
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
    // Funds between the two classes, both included, keep their net value in peRatio, divided by
    // 100 without rounding: 12399 gives 123.
    if (quote.classCode >= kLof && quote.classCode <= kEtf)
        quote.peRatio = static_cast<int32_t>(record.netValue / 100);
    return 0;
}

int TakeRecord(const common::RepoWeightRecord& record, const QuoteRules&, QuoteRecord& quote) {
    // FetchWeightedAverages counts with the same test, so a record refused here isn't counted
    // either.
    if (!common::IsShenzhenRepo(CodeOfRecord(record))) return 0;
    quote.averageRate = record.rate;
    quote.averageRateChange = record.rateChange;
    quote.prevAverageRate = record.prevRate;
    quote.lastChange = record.lastChange;
    return kDriverMark;
}

}  // namespace transcoder
