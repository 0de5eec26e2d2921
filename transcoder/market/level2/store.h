// What a Level-2 source keeps beside its quotes: the containers, over its connections and days. The ticks
// also outlast, in a file, a restart on the same day. For the source's thread, except where it says
// otherwise.
#pragma once

#include "transcoder/market/level2/containers.h"
#include "transcoder/market/source/quote_table.h"

namespace transcoder {

class Level2Store {
public:
    // The name, a literal, is that of the source in the log.
    Level2Store(MarketHost& host, Level2Pushes& pushes, int market, const char* name,
                const QuoteTable& quotes);

    // For any thread.
    std::shared_ptr<const Level2Set> Get() const { return containers_.Get(); }
    // As Level2Source::ScalePrice.
    int ScalePrice(int price, int position) const;

    // When the source's thread starts: the ticks' file is read once in its run.
    void BeginRun() { hasLookedForTicks_ = false; }
    // Before the first login of a day.
    void BeginDay() { containers_.ClearTicksAndReport(); }
    // In every login: the quote table is about to get these securities.
    void TakeCodes(const QuoteList& quotes);
    // Once the table has them.
    void LoadTicks();
    // When the source's thread has ended. Does nothing for ticks that were never loaded.
    void SaveTicks();

    // Null for a security without one.
    Level2Slot* Slot(int position) { return containers_.Slot(position); }
    CTradeReport& Report() { return containers_.Report(); }
    // Adds a tick of the slot's security, its price in thousandths. When the slot's list is still that of
    // another security, all lists begin anew.
    void AddTick(Level2Slot& slot, int32_t time, uint32_t price, double volume);

private:
    MarketHost& host_;
    const char* const name_;
    const QuoteTable& quotes_;
    Level2Containers containers_;
    bool hasLookedForTicks_ = false;
    // A file that couldn't be read whole isn't replaced.
    bool maySaveTicks_ = false;
};

}  // namespace transcoder
