// Brings changes of a market to its realtime files: single records after each quote, whole rows once a
// minute.
#pragma once

#include "transcoder/market/now_files.h"
#include "transcoder/market/tick_file.h"
#include "transcoder/market/trend_files.h"
#include "transcoder/market/weighted_averages.h"

namespace transcoder {

// What is written, by the numbers that all callers use. All but the first are for one security.
enum class WriteRequest {
    // The minute flush; its argument is the new current minute.
    kMinute = 1,
    // The quote, its tick and the LAN broadcast.
    kQuote = 4,
    kTrend = 9,
    // Name, price limits and valuation.
    kExtra = 11,
    kNowRecord = 12,
    kIndexBar = 13,
    kWeightedAverage = 15,
};

class RealtimeWriter {
public:
    explicit RealtimeWriter(MarketContext& context)
        : nowFiles(context), trendFiles(context), tickFile(context), averages(context), context_(context) {}

    // What it writes to. The market makes and reloads them through these.
    NowFiles nowFiles;
    TrendFiles trendFiles;
    TickFile tickFile;
    WeightedAverages averages;

    void WriteRealtime(int positionOrMinute, WriteRequest request);

    // Funds by their category.
    static bool IsFundCategory(int market, int category);

private:
    void WriteMinute(uint16_t minute);
    void WriteQuote(int position);
    // False when the tick could not be written.
    bool WriteTick(int position);

    MarketContext& context_;
};

}  // namespace transcoder
