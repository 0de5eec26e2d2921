/*
 * Carries a market's snapshots to its realtime files and to the LAN. A quote passes through the
 * now file, for stocks the tick file and minute bars, and last the broadcast. The minute flush
 * writes what was put off or had failed, then moves the trend files to the new minute. The methods
 * take just a position and read the day's snapshot, so that must be up to date before they are
 * called.
 */
#include "transcoder/market/files/realtime_writer.h"

#include <algorithm>
#include <cstring>

#include "transcoder/market/day/quote_broadcast.h"
#include "transcoder/market/files/info_file.h"

namespace transcoder {

namespace {

// The numbers under which writes are reported.
constexpr int kMinuteNow = 17;
constexpr int kExtraRecord = 21;
constexpr int kNowRecord = 22;
constexpr int kQuoteRecord = 23;

bool IsFund(int market, int category) {
    if (category == common::kFunds) return market != kHongKong;
    if (market == kShanghai)
        return category == common::kShanghaiFunds || category == common::kShanghaiLofs ||
               category == common::kShanghaiOpenFunds;
    return market == kShenzhen &&
           (category == common::kShenzhenLofs || category == common::kShenzhenOpenFunds ||
            category == common::kShenzhenFunds);
}

// Shifts the prices back by one, so that the newest comes first and the oldest falls out. The two
// ranges overlap, hence memmove.
void KeepMinutePrice(L2SnapshotRecord& stock) {
    auto* prices = reinterpret_cast<uint8_t*>(&stock) + offsetof(L2SnapshotRecord, minutePrices);
    std::memmove(prices + sizeof(uint32_t), prices, sizeof(stock.minutePrices) - sizeof(uint32_t));
    stock.minutePrices[0] = stock.last;
}

}  // namespace

void RealtimeWriter::WriteMinute(uint16_t minute) {
    if (context_.host.state.g_bHoliday[context_.market]) return;
    if (context_.host.settings.CacheRuknow) nowFiles.WriteAllNow(kMinuteNow);
    nowFiles.WriteOwed();
    tickFile.WriteOwed();
    if (context_.files.TakeFailure(RealtimeFile::kAverages)) averages.WriteWeightedAverages();
    // The minute that ends has to be written before BeginMinute moves on to the next.
    trendFiles.WriteMinute();
    trendFiles.BeginMinute(minute);
    WriteInfoFile(context_);
    for (int i = 0; i < context_.day->layout.Count(); ++i) context_.day->ChangeSnapshot(i, KeepMinutePrice);
}

void RealtimeWriter::WriteQuote(int position) {
    const EngineSettings& settings = context_.host.settings;
    const L2SnapshotRecord& stock = context_.day->Snapshot(position);
    const bool isIndex = stock.category == 0;
    if (settings.FundOnly && !isIndex && !IsFund(context_.market, stock.category)) return;
    // With CacheRuknow the record waits for WriteMinute.
    if (!settings.CacheRuknow) nowFiles.WriteNow(position, kQuoteRecord);
    // When the tick file turns out to be closed during WriteTick, the broadcast is left out too.
    // One that was closed before only costs the tick.
    if (!isIndex && tickFile.IsOpen() && (settings.WriteAll != 0 || stock.newTrade) && !WriteTick(position))
        return;
    // A WriteAll of 3 sends the quote three times, 0 still once.
    for (int i = 0; i < std::max(settings.WriteAll, 1); ++i) BroadcastQuote(context_, position);
}

void RealtimeWriter::WriteNowRecord(int position) { nowFiles.WriteNow(position, kNowRecord); }

void RealtimeWriter::WriteExtraRecord(int position) { nowFiles.WriteExtra(position, kExtraRecord); }

bool RealtimeWriter::WriteTick(int position) {
    const L2SnapshotRecord& stock = context_.day->Snapshot(position);
    const common::NowRecord& now = context_.day->Now(position);
    const TrendClock& clock = context_.clock;
    int trendIndex = clock.StoredTrendIndex();
    if (context_.market == kHongKong) {
        if (trendIndex == 0) trendIndex = clock.MinutesSinceOpen();
    } else if (stock.category == kLongDayCategory) {
        trendIndex = clock.GetTrendIndex();
    }
    common::TickRecord tick{};
    tick.trendIndex = static_cast<uint16_t>(trendIndex);
    tick.price = stock.last;
    tick.volume = now.volume;
    tick.amount = now.amount;
    tick.overBid = common::TickRecord::Over(stock.last, stock.bids[0].price);
    tick.overAsk = common::TickRecord::Over(stock.last, stock.asks[0].price);
    if (context_.market != kHongKong) tick.tradeCount = stock.tradeCount;
    // Comes before AddTick, so the bar has the price even when the tick is refused.
    trendFiles.UpdateStockMinuteBar(position, tick.trendIndex, stock.last);
    return tickFile.AddTick(position, tick);
}

}  // namespace transcoder
