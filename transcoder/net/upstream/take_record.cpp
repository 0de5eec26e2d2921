#include "transcoder/net/upstream/take_record.h"

#include <algorithm>

#include "transcoder/market/source/merge_steps.h"
#include "transcoder/market/source/price_units.h"
#include "transcoder/sources/file_numbers.h"

namespace transcoder {
namespace {

// The prices of a record, which count from its first one.
class Prices {
public:
    Prices(uint32_t first, const QuoteRecord& quote)
        : first_(std::max(static_cast<int32_t>(first), 0)), quote_(quote) {}

    uint32_t First() const { return Above(0); }
    // A difference of more than 31 bits is one below 0.
    uint32_t Above(int32_t difference) const {
        const int64_t price = std::clamp<int64_t>(int64_t{first_} + difference, 0, INT32_MAX);
        return PriceOfStock(price, quote_);
    }
    PriceLevel LevelOf(const common::UpstreamLevel& level) const {
        return {Above(level.above), QuantityOf(level.volume)};
    }

private:
    const int32_t first_;
    const QuoteRecord& quote_;
};

uint32_t NotBelow0(int32_t number) { return static_cast<uint32_t>(std::max(number, 0)); }

PriceLevel LevelOf(const common::UpstreamStockL2::Level& level) {
    return {NotBelow0(level.price), QuantityOf(level.volume)};
}

int32_t ValuationOf(int32_t tenThousandths) {
    return static_cast<int32_t>((NotBelow0(tenThousandths) + 5) / 10);
}

template <class Record>
void TakeTurnover(const Record& record, QuoteRecord& quote) {
    quote.amount = QuantityOf(record.amount);
    quote.volume = QuantityOf(record.volume) * FeedUnit(quote.market, quote.Code());
}

template <class Record>
Prices TakeIndex(const Record& record, QuoteRecord& quote) {
    const Prices prices(record.low, quote);
    quote.low = prices.First();
    quote.open = prices.Above(static_cast<int32_t>(record.openAbove));
    quote.high = prices.Above(static_cast<int32_t>(record.highAbove));
    quote.last = prices.Above(static_cast<int32_t>(record.lastAbove));
    TakeTurnover(record, quote);
    return prices;
}

template <class Record>
Prices TakeSnapshot(const Record& record, QuoteRecord& quote) {
    const Prices prices(record.last, quote);
    quote.last = prices.First();
    quote.open = prices.Above(record.openAbove);
    quote.high = prices.Above(record.highAbove);
    quote.low = prices.Above(record.lowAbove);
    TakeTurnover(record, quote);
    quote.tradeCount = record.tradeCount;
    for (size_t i = 0; i < std::size(record.bids); ++i) {
        quote.bids[i] = prices.LevelOf(record.bids[i]);
        quote.asks[i] = prices.LevelOf(record.asks[i]);
    }
    quote.refValue = ValuationOf(static_cast<int32_t>(record.valuation));
    return prices;
}

}  // namespace

void TakeRecord(const common::UpstreamIndexL1& record, QuoteRecord& quote) {
    quote.prevClose = TakeIndex(record, quote).Above(record.prevCloseAbove);
}

void TakeRecord(const common::UpstreamIndexL2& record, QuoteRecord& quote) { TakeIndex(record, quote); }

void TakeRecord(const common::UpstreamSnapshotL1& record, QuoteRecord& quote) {
    const Prices prices = TakeSnapshot(record, quote);
    quote.prevClose = prices.Above(record.prevCloseAbove);
    quote.limitUp = prices.Above(record.limitUpAbove);
    quote.limitDown = prices.Above(record.limitDownAbove);
    quote.peRatio = static_cast<int32_t>(record.extra);
}

void TakeRecord(const common::UpstreamSnapshotL2& record, QuoteRecord& quote) {
    const Prices prices = TakeSnapshot(record, quote);
    const PriceLevel bids = prices.LevelOf(record.allBids), asks = prices.LevelOf(record.allAsks);
    quote.avgBidPrice = bids.price;
    quote.totalBidVolume = bids.volume;
    quote.avgAskPrice = asks.price;
    quote.totalAskVolume = asks.volume;
}

void TakeRecord(const common::UpstreamStockL2& record, QuoteRecord& quote) {
    quote.open = NotBelow0(record.open);
    quote.high = NotBelow0(record.high);
    quote.low = NotBelow0(record.low);
    quote.last = NotBelow0(record.last);
    TakeTurnover(record, quote);
    quote.tradeCount = NotBelow0(record.tradeCount);
    for (int i = 0; i < kLevelCount; ++i) {
        quote.bids[i] = LevelOf(record.bids[i]);
        quote.asks[i] = LevelOf(record.asks[i]);
    }
    quote.avgBidPrice = NotBelow0(record.averageBid);
    quote.totalBidVolume = QuantityOf(record.totalBid);
    quote.avgAskPrice = NotBelow0(record.averageAsk);
    quote.totalAskVolume = QuantityOf(record.totalAsk);
    quote.refValue = ValuationOf(record.valuation);
}

void TakeRecord(const common::UpstreamSinglePrice& record, QuoteRecord& quote) {
    quote.SetAuction({Prices(record.price, quote).First(), QuantityOf(record.matched)},
                     QuantityOf(record.bidsLeft), QuantityOf(record.asksLeft));
}

void TakeRecord(const common::UpstreamClosePrice& record, QuoteRecord& quote) {
    quote.prevClose = Prices(record.price, quote).First();
}

void TakeRecord(const common::UpstreamPrefix& record, QuoteRecord& quote) { quote.status[0] = record.prefix; }

void TakeRecord(const common::UpstreamPrefixText& record, QuoteRecord& quote) {
    quote.status[0] = record.prefix[0];
}

void TakeRecord(const common::UpstreamStatus& record, QuoteRecord& quote) {
    std::ranges::copy(record.status, quote.status);
}

}  // namespace transcoder
