#include "transcoder/drivers/level2_adapter.h"

#include <algorithm>
#include <utility>

#include "transcoder/base/log.h"

namespace transcoder {

Level2Adapter::Level2Adapter(MarketHost& host, Level2Pushes& pushes, const AdapterKind& kind,
                             const HostFunctions& functions, TickSource tickSource)
    : DriverAdapter(host, kind, functions), containers_(host, pushes, kind.market), tickSource_(tickSource) {}

bool Level2Adapter::Stop() {
    const bool isStopped = DriverAdapter::Stop();
    if (std::exchange(maySaveTicks_, false)) {
        host_.ShowStatusText(common::Format("保存%s逐笔明细...", kind_.name));
        containers_.SaveTickFile(quotes_.Count());
    }
    return isStopped;
}

int Level2Adapter::ScalePrice(int price, int position) const {
    QuoteRecord quote;
    return quotes_.Copy(position, quote) ? static_cast<int>(ScalePriceToMilli(price, quote.driverUnit))
                                         : price;
}

void Level2Adapter::TakeNewQuotes(const QuoteList& quotes) {
    if (!containers_.Grow(quotes.Count()))
        WriteLogFormat(kLogError, "[%s]逐笔明细分配[%d]对象内存空间失败", kind_.name, quotes.Count());
    containers_.ClearOrdersAndSnapshots();
    const int count = std::min(quotes.Count(), containers_.Capacity());
    for (int i = 0; i < count; ++i) containers_.Slot(i)->SetCode(quotes[i].Code());

    // What a list already holds of today must not come a second time.
    const bool isSameDay = codeTableDate_ == marketDate_;
    for (int i = 0; i < count; ++i) {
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

void Level2Adapter::FollowLogin() {
    if (std::exchange(hasLookedForTicks_, true)) {
        WriteLogFormat(kLogSystem, "[%s]内存中逐笔明细已存在,无需重新加载", kind_.name);
        return;
    }
    host_.SetMarketStatus(kStateText, "初始化逐笔明细");
    maySaveTicks_ = containers_.LoadTickFile([this](std::string_view code) { return quotes_.Find(code); });
    if (maySaveTicks_) WriteLogFormat(kLogSystem, "[%s]加载逐笔明细完成", kind_.name);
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
    Level2Slot* const slot = containers_.Slot(position);
    if (!slot) return;
    slot->snapshot.Update(quote);
    if (tickSource_ == TickSource::kSnapshots && quote.volume > volumeBefore)
        AddTick(*slot, marketTime_, quote.last, quote.volume - volumeBefore);
}

void Level2Adapter::AddTick(Level2Slot& slot, int32_t time, uint32_t price, double volume) {
    if (!slot.HasOwnTicks()) containers_.RealignTicks();
    slot.ticks.AddTick({time, 0, static_cast<int32_t>(price), volume});
}

void Level2Adapter::SetQueue(COrderQueue& queue, Side side, uint32_t price, int orders,
                             common::Bytes volumes) {
    std::array<double, kQueueLength> numbers{};
    common::ByteReader reader(volumes);
    for (double& number : numbers) number = static_cast<double>(reader.Read<int64_t>());
    queue.SetQueue(side, static_cast<int32_t>(price), orders, numbers);
}

}  // namespace transcoder
