// What a Level-2 source keeps beside its quotes: the containers, over all connections of a day. The ticks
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
    // Before the first login after a start or a rest. What is held of an earlier day goes.
    void BeginDay();
    // In every login: the quote table is about to get these securities.
    void TakeCodes(const QuoteList& quotes);
    // For the quotes that a login brings. Orders that waited at other prices are gone, and a quiet security
    // would show them until its next one.
    void TakeBestPrices(int position, const QuoteRecord& quote);
    // Once the table has them.
    void LoadTicks();
    // When the source's thread has ended. Does nothing for ticks that were never loaded.
    void SaveTicks();

    // Null for a security without one.
    Level2Slot* Slot(int position) { return containers_.Slot(position); }
    CTradeReport& Report() { return containers_.Report(); }

private:
    MarketHost& host_;
    const char* const name_;
    const QuoteTable& quotes_;
    Level2Containers containers_;
    // Of what is held: YYYYMMDD.
    int date_ = 0;
    bool hasLookedForTicks_ = false;
    // A file that couldn't be read whole isn't replaced.
    bool maySaveTicks_ = false;
};

}  // namespace transcoder
