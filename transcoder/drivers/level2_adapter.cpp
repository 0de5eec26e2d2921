#include "transcoder/drivers/level2_adapter.h"

#include <algorithm>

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
        if (Level2Slot* const slot = store_.Slot(i)) slot->snapshot.Update(quotes[i], true);
        store_.TakeBestPrices(i, quotes[i]);
    }
}

// What was traded without us is one more tick, behind those of an earlier run.
void Level2Adapter::FollowLogin() {
    store_.LoadTicks();
    QuoteRecord quote;
    for (int i = 0; IsOfDriver(i) && quotes_.Copy(i, quote); ++i) {
        Level2Slot* const slot = store_.Slot(i);
        if (slot && quote.category != 0) CountTraded(*slot, quote);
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
    if (Level2Slot* const slot = store_.Slot(position)) {
        slot->snapshot.Update(quote);
        CountTraded(*slot, quote);
    }
    ShowQuote(quote, "L2快照数据到");
}

void Level2Adapter::CountTraded(Level2Slot& slot, const QuoteRecord& quote) {
    if (tickSource_ != TickSource::kSnapshots) return;
    const double counted = slot.countedVolume;
    slot.countedVolume = std::max(counted, +quote.volume);
    if (counted >= 0 && quote.volume > counted)
        slot.ticks.AddTick({marketTime_, 0, static_cast<int32_t>(quote.last), quote.volume - counted});
}

void Level2Adapter::SetQueue(COrderQueue& queue, Side side, uint32_t price, int orders,
                             common::Bytes volumes) {
    std::array<double, kQueueLength> numbers{};
    common::ByteReader reader(volumes);
    for (double& number : numbers) number = static_cast<double>(reader.Read<int64_t>());
    queue.SetQueue(side, static_cast<int32_t>(price), orders, numbers);
}

}  // namespace transcoder
