#include "transcoder/drivers/level2_adapter.h"

namespace transcoder {

Level2Adapter::Level2Adapter(MarketHost& host, Level2Pushes& pushes, const AdapterKind& kind,
                             const HostFunctions& functions, TickSource tickSource)
    : DriverAdapter(host, kind, functions),
      store_(host, pushes, kind.market, kind.name, quotes_),
      tickSource_(tickSource) {}

bool Level2Adapter::Stop() {
    const bool isStopped = DriverAdapter::Stop();
    store_.SaveTicks();
    return isStopped;
}

void Level2Adapter::TakeNewQuotes(const QuoteList& quotes) {
    store_.TakeCodes(quotes);
    // What a list already holds of today must not come a second time.
    const bool isSameDay = codeTableDate_ == marketDate_;
    for (int i = 0; i < quotes.Count(); ++i) {
        const QuoteRecord& quote = quotes[i];
        if (!HasSnapshot(quote)) continue;
        QuoteRecord before;
        const bool isKnown = isSameDay && quotes_.Copy(quote.Code(), before);
        TakeSnapshot(i, quote, isKnown ? before.volume : 0);
    }
}

// Shenzhen's indexes have only their quotes, and its other securities come from files.
bool Level2Adapter::HasSnapshot(const QuoteRecord& quote) const {
    return quote.changed == kDriverMark && (kind_.market == kShanghai || quote.category != 0);
}

void Level2Adapter::ApplyLevel2Snapshot(const common::StockSnapshotL2Record& record) {
    QuoteRecord quote;
    double volumeBefore = 0;
    const int position = Apply(record, &quote, &volumeBefore);
    if (position < 0) return;
    TakeSnapshot(position, quote, volumeBefore);
    ShowQuote(quote, "L2快照数据到");
}

void Level2Adapter::TakeSnapshot(int position, const QuoteRecord& quote, double volumeBefore) {
    Level2Slot* const slot = store_.Slot(position);
    if (!slot) return;
    slot->snapshot.Update(quote);
    if (tickSource_ == TickSource::kSnapshots && quote.volume > volumeBefore)
        store_.AddTick(*slot, marketTime_, quote.last, quote.volume - volumeBefore);
}

void Level2Adapter::SetQueue(COrderQueue& queue, Side side, uint32_t price, int orders,
                             common::Bytes volumes) {
    std::array<double, kQueueLength> numbers{};
    common::ByteReader reader(volumes);
    for (double& number : numbers) number = static_cast<double>(reader.Read<int64_t>());
    queue.SetQueue(side, static_cast<int32_t>(price), orders, numbers);
}

}  // namespace transcoder
