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
    for (int i = 0; i < quotes.Count(); ++i) {
        if (!HasSnapshot(quotes[i])) continue;
        TakeSnapshot(i, quotes[i], true);
        store_.TakeBestPrices(i, quotes[i]);
    }
}

// Shenzhen's indexes have only their quotes, and its other securities come from files.
bool Level2Adapter::HasSnapshot(const QuoteRecord& quote) const {
    return quote.changed == kDriverMark && (kind_.market == kShanghai || quote.category != 0);
}

void Level2Adapter::ApplyLevel2Snapshot(const common::StockSnapshotL2Record& record) {
    QuoteRecord quote;
    const int position = Apply(record, &quote);
    if (position < 0) return;
    TakeSnapshot(position, quote, false);
    ShowQuote(quote, "L2快照数据到");
}

void Level2Adapter::TakeSnapshot(int position, const QuoteRecord& quote, bool isAsked) {
    Level2Slot* const slot = store_.Slot(position);
    if (!slot) return;
    slot->snapshot.Update(quote, isAsked);
    const double traded = quote.volume - slot->countedVolume;
    if (traded <= 0) return;
    slot->countedVolume = quote.volume;
    if (tickSource_ == TickSource::kSnapshots)
        slot->ticks.AddTick({marketTime_, 0, static_cast<int32_t>(quote.last), traded});
}

void Level2Adapter::SetQueue(COrderQueue& queue, Side side, uint32_t price, int orders,
                             common::Bytes volumes) {
    std::array<double, kQueueLength> numbers{};
    common::ByteReader reader(volumes);
    for (double& number : numbers) number = static_cast<double>(reader.Read<int64_t>());
    queue.SetQueue(side, static_cast<int32_t>(price), orders, numbers);
}

}  // namespace transcoder
