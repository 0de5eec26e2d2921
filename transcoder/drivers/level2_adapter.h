// What the two Level-2 sources that are feed drivers' libraries have in common: beside the quotes they fill
// the containers of single trades, orders and queues.
#pragma once

#include <memory>

#include "transcoder/drivers/driver_adapter.h"
#include "transcoder/market/level2/source.h"
#include "transcoder/market/level2/store.h"

namespace transcoder {

class Level2Adapter : public DriverAdapter, public Level2Source {
public:
    // Writes the ticks to their file.
    bool Stop() override;

    const CQuoteDriver& Quotes() const override { return *this; }
    std::shared_ptr<const Level2Set> GetLevel2() const override { return store_.Get(); }
    int ScalePrice(int price, int position) const override { return store_.ScalePrice(price, position); }
    bool IsActive() const override { return isStarted_; }

    void ApplyLevel2Snapshot(const common::StockSnapshotL2Record& record);

protected:
    // Where ticks come from: single trades, or what a snapshot has more than the one before.
    enum class TickSource { kTrades, kSnapshots };

    Level2Adapter(MarketHost& host, Level2Pushes& pushes, const AdapterKind& kind,
                  const HostFunctions& functions, TickSource tickSource);

    // The slot of the record's security, whose quote is copied. Null when the driver has no such security.
    template <class Record>
    Level2Slot* Find(const Record& record, QuoteRecord& quote) {
        return quotes_.Copy(CodeOfRecord(record), quote) ? store_.Slot(quote.position) : nullptr;
    }
    // Puts the record into its quote, and hands that to its snapshot holder.
    template <class Record>
    void ApplyAndPush(const Record& record) {
        QuoteRecord quote;
        Level2Slot* const slot = store_.Slot(Apply(record, &quote));
        if (slot) slot->snapshot.Update(quote);
    }
    template <class Record>
    void AddTrade(const Record& record) {
        if (tickSource_ != TickSource::kTrades) return;
        QuoteRecord quote;
        if (Level2Slot* const slot = Find(record, quote))
            slot->ticks.AddTick({static_cast<int32_t>(record.time), 0,
                                 static_cast<int32_t>(PriceInMilli(record.price, quote)),
                                 static_cast<double>(record.volume)});
    }
    // The volumes are integers of 64 bits.
    static void SetQueue(COrderQueue& queue, Side side, uint32_t price, int orders, common::Bytes volumes);

    Level2Store store_;

private:
    void BeginRun() override { store_.BeginRun(); }
    void BeginDay() override { store_.BeginDay(); }
    void TakeNewQuotes(const QuoteList& quotes) override;
    void FollowLogin() override;

    bool HasSnapshot(const QuoteRecord& quote) const;
    void CountTraded(Level2Slot& slot, const QuoteRecord& quote);

    const TickSource tickSource_;
};

// The stock table of both Level-2 adapters.
inline constexpr StockTable kLevel2Stocks{.dataKind = common::kStockL2Data,
                                          .item = ItemFor<&Level2Adapter::ApplyLevel2Snapshot>::kKind,
                                          .take = TakeBytes<common::StockSnapshotL2Record>};

}  // namespace transcoder
