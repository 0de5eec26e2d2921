// The ticks of a market's stocks: one file of equal blocks, chained for each stock in the order of trade. The
// state of a chain lies in the stock's snapshot. A chain never points back; a damaged one ends at its last
// readable block.
#pragma once

#include <span>

#include "common/datatree/tick_file.h"
#include "transcoder/market/day/market_context.h"

namespace transcoder {

class TickFile {
public:
    explicit TickFile(MarketContext& context) : context_(context) {}

    // Makes the file for a new day or finds the end of every chain. False when it can't be opened.
    bool InitTickData();

    bool IsOpen() const { return context_.files.IsOpen(RealtimeFile::kTick); }
    // Writes the tick behind the stock's newest one, or keeps it in the stock's cache until that is due, or
    // possible again. One that finds no room there is dropped, which is logged once a minute. False only when
    // the file isn't open: the market may have got another owner. The number is what a failed write is called
    // by.
    static constexpr int kQuoteWrite = 24;
    bool AddTick(int position, const common::TickRecord& tick, int writeKind = kQuoteWrite);
    // Writes the stock's cached ticks. They stay in the cache when that fails.
    void FlushTicks(int position);
    // At the end. What can't be written then is dropped.
    void FlushAllTicks();
    // Writes the stock's cached ticks when the latest ones went to the file too long ago.
    void FlushOldTicks(int position);
    // When a write was refused, writes the heads of all chains, as a missing one would lead its readers to
    // another stock, and all cached ticks.
    void WriteOwed();
    // The stock's chain begins anew in its first block; its other blocks stay in the file, unused.
    void ClearTicks(int position);

private:
    using Ticks = std::span<const common::TickRecord>;
    // Where the next tick of a stock and the next new block go.
    struct Place {
        int64_t block;
        int tick;
        int64_t fileEnd;
    };

    bool OpenFile();
    void ResumeChain(int stock, int64_t fileLength);
    int CountStored(int64_t block, int count);
    bool GoToNextBlock(int64_t& offset, common::TickBlockHead& head);

    void Drop(int position, int count);
    void TellLost();
    bool Append(int position, Ticks ticks, int writeKind);
    bool TryAppend(int position, Ticks ticks, int writeKind);
    bool WriteTicks(Place& place, Ticks ticks, int writeKind);

    MarketContext& context_;
    int64_t fileEnd_ = 0;
    // Dropped since that was last logged.
    int lost_ = 0;
};

}  // namespace transcoder
