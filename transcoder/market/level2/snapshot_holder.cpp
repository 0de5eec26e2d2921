#include "transcoder/market/level2/snapshot_holder.h"

#include <cstring>
#include <new>

#include "transcoder/market/market_data.h"
#include "transcoder/market/source/merge_steps.h"

namespace transcoder {

namespace {

void TakeTrade(const TrendClock& clock, const L2SnapshotRecord& held, L2SnapshotRecord& stock) {
    stock.newTrade = 0;
    if (stock.volume <= held.volume && stock.last == held.last) return;
    if (clock.GetTrendIndex() == 0 && IsOpeningCall(stock)) return ReduceToBook(held, stock);
    // An index has no book: figures of its members stand there.
    if (!TakeLatestTrade(held, stock) || stock.category == 0) return;
    // The book before the trade tells its side, except for the first one.
    const L2SnapshotRecord& book = held.last == 0 ? stock : held;
    AddSideVolume(book.bids[0].price, book.asks[0].price, Middle::kRoundedDown, stock);
}

}  // namespace

bool CL2Snapshot::LoadFromMarket() {
    record_.reset();
    const CMarketData* const data = host_.GetMarket(market_);
    if (!data) return false;
    // Before the state: a market has its new date while its records are still those of the day before.
    date_ = data->Clock().Date();
    isFromElsewhere_ = IsElsewhere();
    if (data->state != MarketState::kTrading && !isFromElsewhere_) return false;

    const std::shared_ptr<const MarketDay> day = data->GetDay();
    L2SnapshotRecord stock;
    if (!day || (isFromElsewhere_ && !day->IsOf(date_)) || !day->CopySnapshot(day->FindStock(code_), stock))
        return false;
    lot_ = data->GetKindTable()->TradingUnit(stock.category);
    record_.reset(new (std::nothrow) L2SnapshotRecord(stock));
    return record_ != nullptr;
}

bool CL2Snapshot::Update(const QuoteRecord& quote, bool isAsked) {
    const CMarketData* const data = host_.GetMarket(market_);
    if (!data) return false;
    // Against yesterday's volume every quote of today would be old.
    const bool isLoaded = record_ && date_ == data->Clock().Date() && isFromElsewhere_ == IsElsewhere();
    if (!isLoaded && !LoadFromMarket()) return false;

    L2SnapshotRecord stock = *record_;
    if (!MergeQuote(quote, lot_, stock)) return false;
    TakeTrade(data->Clock(), *record_, stock);
    // A login brings all securities once more, and their pushes would crowd out the others.
    const bool isKnown = isAsked && !isLoaded && std::memcmp(&stock, record_.get(), kShownBytes) == 0;
    *record_ = stock;
    if (!isKnown) host_.PushSnapshot(stock);
    return true;
}

}  // namespace transcoder
