// Brings changes of a market to its realtime files: single records after each quote, whole rows once a
// minute.
#pragma once

#include "transcoder/market/files/now_files.h"
#include "transcoder/market/files/tick_file.h"
#include "transcoder/market/files/trend_files.h"
#include "transcoder/market/files/weighted_averages.h"

namespace transcoder {

class RealtimeWriter {
public:
    explicit RealtimeWriter(MarketContext& context)
        : nowFiles(context), trendFiles(context), tickFile(context), averages(context), context_(context) {}

    // What it writes to. The market makes and reloads them through these.
    NowFiles nowFiles;
    TrendFiles trendFiles;
    TickFile tickFile;
    WeightedAverages averages;

    // The minute flush: closes the current minute and begins this one, which is an earlier one when the clock
    // was ahead.
    void WriteMinute(uint16_t minute);
    // A security's quote, its tick and the LAN broadcast.
    void WriteQuote(int position);
    // A security's record in "ruknow" alone, and that in "ruknowex": name, price limits and valuation.
    void WriteNowRecord(int position);
    void WriteExtraRecord(int position);

private:
    // False when the market is no longer ours.
    bool WriteTick(int position);

    MarketContext& context_;
};

}  // namespace transcoder
