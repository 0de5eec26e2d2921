#include "sample/upstream/made_blocks.h"

namespace sample {
namespace {

constexpr uint32_t kReferenceStepsOfValuation = 10;

// Prices as their distance from the record's first one.
class Distance {
public:
    Distance(const UpstreamSecurity& security, uint32_t from) : security_(security), from_(PriceOf(from)) {}

    int32_t From() const { return from_; }
    int32_t Of(uint32_t thousandths) const { return PriceOf(thousandths) - from_; }
    common::UpstreamLevel Of(common::DriverLevel level) const {
        return {Of(level.price), static_cast<double>(level.volume)};
    }

private:
    int32_t PriceOf(uint32_t thousandths) const {
        return static_cast<int32_t>(security_.PriceOf(thousandths));
    }

    const UpstreamSecurity& security_;
    const int32_t from_;
};

uint32_t ValuationOf(const UpstreamSecurity& stock) {
    return stock.quote.refValue / kReferenceStepsOfValuation;
}

// What both levels tell of a stock.
template <class Record>
Record MakeSnapshot(const UpstreamSecurity& stock) {
    const common::StockSnapshotL2Record& quote = stock.quote;
    const Distance distance(stock, quote.last);
    Record record{};
    record.security = stock.place;
    record.last = static_cast<uint32_t>(distance.From());
    record.openAbove = distance.Of(quote.open);
    record.highAbove = distance.Of(quote.high);
    record.lowAbove = distance.Of(quote.low);
    record.amount = static_cast<float>(quote.amount);
    record.volume = static_cast<double>(quote.volume);
    record.tradeCount = quote.tradeCount;
    for (size_t i = 0; i < std::size(record.bids); ++i) {
        record.bids[i] = distance.Of(quote.bids[i]);
        record.asks[i] = distance.Of(quote.asks[i]);
    }
    record.valuation = ValuationOf(stock);
    return record;
}

template <class Record>
Record MakeIndex(const UpstreamSecurity& index) {
    const common::StockSnapshotL2Record& quote = index.quote;
    const Distance distance(index, quote.low);
    Record record{};
    record.security = index.place;
    record.low = static_cast<uint32_t>(distance.From());
    record.openAbove = static_cast<uint32_t>(distance.Of(quote.open));
    record.highAbove = static_cast<uint32_t>(distance.Of(quote.high));
    record.lastAbove = static_cast<uint32_t>(distance.Of(quote.last));
    record.amount = static_cast<float>(quote.amount);
    record.volume = static_cast<double>(quote.volume);
    return record;
}

}  // namespace

common::UpstreamIndexL1 MakeIndexL1(const UpstreamSecurity& index) {
    auto record = MakeIndex<common::UpstreamIndexL1>(index);
    record.prevCloseAbove = Distance(index, index.quote.low).Of(index.quote.prevClose);
    return record;
}

common::UpstreamIndexL2 MakeIndexL2(const UpstreamSecurity& index) {
    return MakeIndex<common::UpstreamIndexL2>(index);
}

common::UpstreamSnapshotL1 MakeSnapshotL1(const UpstreamSecurity& stock) {
    const Distance distance(stock, stock.quote.last);
    auto record = MakeSnapshot<common::UpstreamSnapshotL1>(stock);
    record.prevCloseAbove = distance.Of(stock.quote.prevClose);
    record.limitUpAbove = distance.Of(stock.quote.limitUp);
    record.limitDownAbove = distance.Of(stock.quote.limitDown);
    return record;
}

common::UpstreamSnapshotL2 MakeSnapshotL2(const UpstreamSecurity& stock) {
    const Distance distance(stock, stock.quote.last);
    auto record = MakeSnapshot<common::UpstreamSnapshotL2>(stock);
    record.allBids = distance.Of(stock.quote.allBids);
    record.allAsks = distance.Of(stock.quote.allAsks);
    return record;
}

common::UpstreamStockL2 MakePlainStock(const UpstreamSecurity& stock) {
    const common::StockSnapshotL2Record& quote = stock.quote;
    common::UpstreamStockL2 record{};
    record.security = stock.place;
    record.open = static_cast<int32_t>(quote.open);
    record.high = static_cast<int32_t>(quote.high);
    record.low = static_cast<int32_t>(quote.low);
    record.last = static_cast<int32_t>(quote.last);
    record.amount = static_cast<float>(quote.amount);
    record.volume = static_cast<double>(quote.volume);
    record.tradeCount = static_cast<int32_t>(quote.tradeCount);
    const auto levelOf = [](common::DriverLevel level) {
        return common::UpstreamStockL2::Level{static_cast<int32_t>(level.price),
                                              static_cast<double>(level.volume)};
    };
    for (size_t i = 0; i < std::size(record.bids); ++i) {
        record.bids[i] = levelOf(quote.bids[i]);
        record.asks[i] = levelOf(quote.asks[i]);
    }
    record.averageBid = levelOf(quote.allBids).price;
    record.totalBid = levelOf(quote.allBids).volume;
    record.averageAsk = levelOf(quote.allAsks).price;
    record.totalAsk = levelOf(quote.allAsks).volume;
    record.valuation = static_cast<int32_t>(ValuationOf(stock));
    return record;
}

common::UpstreamSinglePrice MakeSinglePrice(const UpstreamSecurity& stock) {
    const common::StockSnapshotL2Record& quote = stock.quote;
    const auto volumeOf = [](common::DriverLevel level) { return static_cast<double>(level.volume); };
    return {stock.place, stock.PriceOf(quote.bids[0].price), volumeOf(quote.bids[0]), volumeOf(quote.bids[1]),
            volumeOf(quote.asks[1])};
}

}  // namespace sample
