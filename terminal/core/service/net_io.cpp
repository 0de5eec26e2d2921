#include "terminal/core/service/net_io.h"

#include <bit>

#include "common/text.h"
#include "terminal/core/service/lzw.h"

namespace terminal {

using common::ServiceFunction;
using Ending = ServiceReply::Ending;

namespace {

constexpr int kConnectMillis = 10'000;
constexpr int kReconnectMillis = 2000;
constexpr uint64_t kReconnectPauseMillis = 30'000;

constexpr size_t kDayTradeSize = 26;

common::ServiceSecurity SecurityOf(const StockKey& key) {
    common::ServiceSecurity security{.market = static_cast<uint8_t>(key.market), .code = {}};
    common::SetText(security.code, std::string_view(key.code).substr(0, sizeof(security.code) - 1));
    return security;
}

template <class Record>
std::optional<Record> RecordIn(const ServiceReply& reply) {
    if (reply.ending != Ending::kWhole || reply.data.size() != sizeof(Record)) return {};
    return common::ByteReader(reply.data).Read<Record>();
}

OrderQueue ReadQueue(common::ByteReader& reader) {
    OrderQueue queue;
    queue.price = reader.Read<int32_t>();
    queue.orderCount = static_cast<int32_t>(std::min<uint32_t>(reader.Read<uint32_t>(), INT32_MAX));
    queue.volumes.resize(std::min<size_t>(queue.orderCount, common::kQueueVolumes));
    for (int32_t& volume : queue.volumes) volume = reader.Read<int32_t>();
    return queue;
}

// Behind the first row each figure is the difference to the one before, the amount as its bits.
std::vector<TickRecord> ReadDayTrades(common::Bytes rows) {
    std::vector<TickRecord> trades(rows.size() / kDayTradeSize);
    common::ByteReader reader(rows);
    uint16_t minute = 0;
    std::array<uint32_t, 6> figures{};
    for (TickRecord& trade : trades) {
        minute += reader.Read<uint16_t>();
        for (uint32_t& figure : figures) figure += reader.Read<uint32_t>();
        const auto signedFigure = [&](int i) { return static_cast<int32_t>(figures[i]); };
        trade = {static_cast<int16_t>(minute),
                 signedFigure(0),
                 figures[1],
                 std::bit_cast<float>(figures[2]),
                 signedFigure(3),
                 signedFigure(4),
                 signedFigure(5)};
    }
    return trades;
}

}  // namespace

bool KNetIO::Connect(const platform::IpxAddress& server) {
    Disconnect();
    server_ = server;
    return OpenLink(kConnectMillis);
}

void KNetIO::Disconnect() {
    link_.Close();
    login_.reset();
}

uint16_t KNetIO::Login(const std::string& user, const std::string& password) {
    if (user.empty() || password.empty()) return kRefused;
    common::ServiceLogin login{};
    common::SetText(login.user, common::Cut(user, sizeof(login.user) - 1));
    common::SetText(login.password, password);
    const auto reply = RecordIn<common::ServiceLoginReply>(AskLogin(login));
    if (!reply) return kRefused;
    login_ = login;
    return static_cast<uint16_t>(reply->rights);
}

std::optional<QuoteEx> KNetIO::RequestQuoteEx(const StockKey& key) {
    const auto block = RecordIn<common::Level2QuoteBlock>(
        Ask(ServiceFunction::kQuote, common::RecordBytes(SecurityOf(key))));
    if (!block) return {};
    QuoteEx quote{.high = block->high,
                  .low = block->low,
                  .last = block->last,
                  .totalVolume = block->volume,
                  .amount = block->amount,
                  .allBids = {block->averageBid, block->totalBid},
                  .allAsks = {block->averageAsk, block->totalAsk},
                  .tradeCount = block->tradeCount};
    for (size_t i = 0; i < quote.bids.size(); ++i) {
        const common::ServiceLevel level = block->levels[i];
        quote.bids[i] = {level.bidPrice, level.bidVolume};
        quote.asks[i] = {level.askPrice, level.askVolume};
    }
    return quote;
}

std::optional<OrderQueues> KNetIO::RequestOrderQueue(const StockKey& key) {
    const ServiceReply reply = Ask(ServiceFunction::kOrderQueue, common::RecordBytes(SecurityOf(key)));
    if (reply.ending != Ending::kWhole) return {};
    common::ByteReader reader(reply.data);
    OrderQueues queues;
    queues.bid = ReadQueue(reader);
    queues.ask = ReadQueue(reader);
    if (!reader.Ok()) return {};
    return queues;
}

std::optional<std::vector<TickRecord>> KNetIO::RequestByCode(const StockKey& key, size_t atMost) {
    if (!hasDayTrades_) return {};
    const auto stream = AskList<uint8_t>(ServiceFunction::kDayTrades, key, 0, atMost);
    if (!stream) return {};
    if (stream->items.empty()) return std::vector<TickRecord>();
    const auto rows = CLZW::Expand(stream->items, atMost * kDayTradeSize);
    if (!rows) return {};
    return ReadDayTrades(*rows);
}

std::optional<SingleTrades> KNetIO::RequestTicks(const StockKey& key, int32_t start, size_t atMost) {
    const auto ticks = AskList<common::TickItem>(ServiceFunction::kTicks, key, start, atMost);
    if (!ticks) return {};
    SingleTrades found{ticks->start, {}};
    for (const common::TickItem& tick : std::span(ticks->items).first(std::min(ticks->items.size(), atMost)))
        found.trades.push_back({tick.seconds, tick.price, static_cast<int32_t>(tick.volume)});
    return found;
}

std::optional<std::vector<common::CancelDetailItem>> KNetIO::RequestCancels(const StockKey& key) {
    // The service gives them all, whatever is asked for.
    auto cancels = AskList<common::CancelDetailItem>(ServiceFunction::kCancels, key, 0, 0);
    if (!cancels) return {};
    return std::move(cancels->items);
}

std::optional<KNetIO::OrderRanking> KNetIO::RequestOrderRanking(uint8_t row) {
    return RecordIn<OrderRanking>(AskRow(ServiceFunction::kOrderRanking, row));
}

std::optional<KNetIO::CancelRanking> KNetIO::RequestCancelRanking(uint8_t row) {
    return RecordIn<CancelRanking>(AskRow(ServiceFunction::kCancelRanking, row));
}

std::optional<KNetIO::CancelSums> KNetIO::RequestCancelSums(uint8_t row) {
    return RecordIn<CancelSums>(AskRow(ServiceFunction::kCancelSums, row));
}

ServiceReply KNetIO::AskRow(ServiceFunction function, uint8_t row) {
    const common::RankingRequest request{.market = common::kServiceShanghai, .row = row, .reserved = {}};
    return Ask(function, common::RecordBytes(request));
}

template <class Item>
std::optional<KNetIO::List<Item>> KNetIO::AskList(ServiceFunction function, const StockKey& key,
                                                  int32_t start, size_t atMost) {
    const auto count = static_cast<int32_t>(std::min<size_t>(atMost, INT32_MAX));
    const common::DetailRequestBody request{SecurityOf(key), start, count};
    const ServiceReply reply =
        Ask(function, common::RecordBytes(request), {.echo = sizeof(request), .item = sizeof(Item)});
    if (reply.ending != Ending::kWhole) return {};
    common::ByteReader reader(reply.data);
    List<Item> list{reader.Read<common::DetailRequestBody>().start, {}};
    list.items.resize(reader.Left() / sizeof(Item));
    for (Item& item : list.items) item = reader.Read<Item>();
    return list;
}

ServiceReply KNetIO::Ask(ServiceFunction function, common::Bytes body, const PartForm& form) {
    ServiceReply reply;
    for (int attempts = 0; attempts < 2 && (link_.IsOpen() || Reconnect()); ++attempts) {
        reply = link_.Ask(function, body, form);
        if (reply.ending == Ending::kTimedOut && function == ServiceFunction::kDayTrades)
            hasDayTrades_ = false;
        else if (reply.ending == Ending::kTimedOut || reply.ending == Ending::kLost)
            link_.Close();
        if (reply.ending != Ending::kLost) break;
    }
    return reply;
}

bool KNetIO::OpenLink(int millis) {
    hasDayTrades_ = true;
    return link_.Open(server_, millis);
}

// The first login is refused when the service still counts a dead link of this user, as after a power cut.
// That refusal ends the dead link too.
ServiceReply KNetIO::AskLogin(const common::ServiceLogin& login) {
    const auto ask = [&] { return link_.Ask(ServiceFunction::kLogin, common::RecordBytes(login)); };
    ServiceReply reply = ask();
    if (reply.error == common::kServiceLoggedInTwice && OpenLink(kReconnectMillis)) reply = ask();
    return reply;
}

// Whatever rights the login's answer tells, the service decides about each request anew.
bool KNetIO::Reconnect() {
    const uint64_t now = platform::TickMillis();
    if (!login_ || now < nextReconnect_) return false;
    nextReconnect_ = now + kReconnectPauseMillis;
    if (OpenLink(kReconnectMillis) && AskLogin(*login_).ending == Ending::kWhole) return true;
    link_.Close();
    return false;
}

}  // namespace terminal
