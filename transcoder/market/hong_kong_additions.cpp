#include "transcoder/market/hong_kong_additions.h"

#include <algorithm>

#include "transcoder/market/day/code_table.h"
#include "transcoder/market/day/quote_broadcast.h"
#include "transcoder/market/source/merge_steps.h"

namespace transcoder {

namespace {

// The numbers under which writes are reported; static data has none.
constexpr int kBrokerWrite = 32;
constexpr int kTradeWrite = 33;
constexpr int kStaticWrite = 0;

constexpr int kSixOClock = 6 * 60;

// The position; negative for an index, and in other markets.
int FindHkStock(const MarketContext& context, const char (&code)[6]) {
    if (context.market != kHongKong) return -1;
    const int position = context.day->FindStock(common::FieldText({code, sizeof(code)}));
    return context.day->layout.IsIndex(position) ? -1 : position;
}

uint16_t TrendIndexOf(const MarketContext& context, int position, uint16_t minute) {
    const int category = context.day->Snapshot(position).category;
    return common::MinuteToTrendIndex(minute, context.categories->kinds[category].periods);
}

template <class Body>
void BroadcastOfStock(const MarketContext& context, int position, uint8_t type, const Body& body) {
    common::LanBroadcastRecord record{};
    context.host.BroadcastStamp(record, type);
    record.time = TrendIndexOf(context, position, context.clock.Minute());
    record.SetBody(body);
    context.host.BroadcastRecord(record);
}

common::TickRecord MakeTick(const MarketContext& context, int position, const common::HkTrade& trade) {
    const L2SnapshotRecord& stock = context.day->Snapshot(position);
    const uint16_t minute = common::HhmmToMinutes(trade.time);
    common::TickRecord tick{};
    tick.trendIndex = context.clock.StoredTrendIndex() == 0
                          ? static_cast<uint16_t>(context.clock.MinutesSinceOpen())
                          : TrendIndexOf(context, position, minute);
    tick.price = static_cast<uint32_t>(trade.price);
    tick.volume = trade.volume;
    tick.overBid = common::TickRecord::Over(stock.last, stock.bids[0].price);
    tick.overAsk = common::TickRecord::Over(stock.last, stock.asks[0].price);
    tick.tradeType = trade.type;
    tick.secondsFrom6 = static_cast<uint16_t>((minute - kSixOClock) * 60);
    return tick;
}

// Only a trade of these two types was matched against the book, and so has a side.
void CountSides(const common::HkTrade& trade, L2SnapshotRecord& stock) {
    double bought = 0.5;
    if (trade.type == 'Y' || trade.type == ' ')
        bought = BoughtShare(static_cast<uint32_t>(trade.price), stock.bids[0].price, stock.asks[0].price,
                             Middle::kExact);
    stock.buyVolume += trade.volume * bought;
    stock.sellVolume += trade.volume * (1 - bought);
}

void StoreTrades(MarketContext& context, RealtimeWriter& writer, const common::HkTickPacket& packet) {
    for (const common::HkTrade& trade :
         std::span(packet.trades, std::min<int>(packet.count, packet.kMaximum))) {
        const int position = FindHkStock(context, trade.code);
        if (position < 0) continue;
        context.day->ChangeShown(position, [&](L2SnapshotRecord& stock) {
            CountSides(trade, stock);
            // It gets its tick here.
            stock.newTrade = 0;
        });
        writer.tickFile.AddTick(position, MakeTick(context, position, trade), kTradeWrite);
        // The quote with the trade's volume has gone out without its side.
        writer.WriteQuote(position);
    }
}

}  // namespace

bool UpdateHkName(MarketContext& context, RealtimeWriter& writer, const QuoteRecord& quote) {
    if (context.market != kHongKong) return true;
    const std::string_view name = TrimTrailingSpaces(quote.Name());
    // A code stands in for a missing name.
    if (name.empty() || name == TrimTrailingSpaces(quote.Code())) return true;
    MarketDay& day = *context.day;
    const int position = day.FindStock(quote.Code());
    if (position < 0 || name == TrimTrailingSpaces(day.Snapshot(position).Name())) return true;

    day.ChangeShown(position, [&](L2SnapshotRecord& stock) { std::ranges::copy(quote.name, stock.name); });
    std::ranges::copy(quote.name, day.extras[position].name);
    // A source that starts again has its names from this table.
    const bool isInTable = WriteNameRecord(context, position);
    writer.WriteNowRecord(position);
    writer.WriteExtraRecord(position);
    BroadcastName(context, position);
    // Terminals draw a row of their lists again when its quote comes.
    BroadcastQuote(context, position);
    return isInTable;
}

void UpdateHkAddition(MarketContext& context, const common::HkBrokerQueue& record) {
    const int position = FindHkStock(context, record.code);
    if (position < 0) return;
    const int stock = position - context.day->layout.indexCount;
    common::BrokerQueues& queues = context.day->brokerQueues[stock];
    queues.flag = record.flag;
    std::ranges::copy(record.queue, queues.queues[record.side != 0]);
    context.files.Write(RealtimeFile::kBrokers, stock * int64_t{sizeof(queues)}, common::RecordBytes(queues),
                        kBrokerWrite);

    common::HkBrokerQueue passedOn = record;
    std::ranges::copy(context.day->Now(position).code, passedOn.code);
    BroadcastOfStock(context, position, common::kLanBrokerQueue, passedOn);
}

void UpdateHkStatic(MarketContext& context, const common::HkStaticAddition& record) {
    const int position = FindHkStock(context, record.code);
    if (position < 0) return;
    auto& statics = context.day->hkStatics[position];
    std::ranges::copy(record.data, statics.begin());
    context.files.Write(RealtimeFile::kHkStatic, position * int64_t{sizeof(statics)}, record.data,
                        kStaticWrite);
    BroadcastOfStock(context, position, common::kLanHkStatic, record);
}

void WriteHkTicks(MarketContext& context, RealtimeWriter& writer, const common::HkTickPacket& packet) {
    if (context.market != kHongKong) return;
    if (writer.tickFile.IsOpen()) StoreTrades(context, writer, packet);
    common::LanBroadcastRecord record{};
    context.host.BroadcastStamp(record, common::kLanHkTicks);
    record.SetBody(packet);
    context.host.BroadcastRecord(record);
}

}  // namespace transcoder
