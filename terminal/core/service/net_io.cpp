#include "terminal/core/service/net_io.h"

#include <bit>
#include <utility>

#include "common/text.h"
#include "terminal/core/service/lzw.h"

namespace terminal {

using common::ServiceFunction;
using platform::Deadline;
using Ending = ServiceReply::Ending;

namespace {

constexpr int kConnectMillis = 10'000;
constexpr int kReconnectMillis = 2000;
constexpr uint64_t kLoginPauseMillis = 30'000;
// Whoever has taken the place gets in first.
constexpr uint64_t kEndedPauseMillis = 1000;
constexpr uint64_t kIdleMillis = 10'000;
// A refusal closes the link behind the answer.
constexpr int kRefusalMillis = 200;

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
    if (link_.Begin(server_) && !platform::Failed(link_.AwaitService(Deadline(kConnectMillis)))) return true;
    link_.Close();
    return false;
}

void KNetIO::Disconnect() {
    LogOut();
    login_.reset();
    wasEnded_ = false;
}

bool KNetIO::IsConnected() {
    if (stage_ == Stage::kLoggedIn && !link_.IsOpen()) LoseLink();
    return stage_ == Stage::kLoggedIn;
}

std::optional<uint16_t> KNetIO::Login(const std::string& user, const std::string& password) {
    if (user.empty() || password.empty()) return kRefused;
    common::ServiceLogin& login = login_.emplace();
    common::SetText(login.user, common::Cut(user, sizeof(login.user) - 1));
    common::SetText(login.password, password);
    if (!link_.IsOpen()) return {};
    isRepeated_ = false;
    SendLogin();
    std::optional<uint16_t> answer;
    while (!answer && (stage_ == Stage::kConnecting || stage_ == Stage::kLoggingIn)) answer = Advance(true);
    return answer;
}

std::optional<uint16_t> KNetIO::KeepLoggedIn() {
    if (IsConnected()) WatchLink();
    if (stage_ == Stage::kLoggedIn || !login_) return {};
    if (const uint64_t now = platform::TickMillis(); stage_ == Stage::kLoggedOut && now >= nextLogin_) {
        nextLogin_ = now + kLoginPauseMillis;
        isRepeated_ = false;
        BeginLink();
    }
    return Advance(false);
}

void KNetIO::BeginLink() {
    stage_ = link_.Begin(server_) ? Stage::kConnecting : Stage::kLoggedOut;
    stageEnd_ = Deadline(kReconnectMillis);
}

void KNetIO::SendLogin() {
    stage_ = Stage::kLoggingIn;
    stageEnd_ = Deadline(ServiceLink::kReplyMillis);
    if (!link_.SendRequest(ServiceFunction::kLogin, common::RecordBytes(*login_))) LogOut();
}

// Goes one step on with the login, or none when that would take a wait.
std::optional<uint16_t> KNetIO::Advance(bool waits) {
    const Deadline end = waits ? stageEnd_ : Deadline(0);
    if (stage_ == Stage::kConnecting) {
        const platform::Result connected = link_.AwaitService(end);
        if (!platform::Failed(connected))
            SendLogin();
        else if (connected != platform::kTimedOut || stageEnd_.HasCome())
            LogOut();
    } else if (stage_ == Stage::kLoggingIn) {
        const ServiceReply reply = link_.ReceiveReply(ServiceFunction::kLogin, end);
        if (reply.ending != Ending::kTimedOut || stageEnd_.HasCome()) return TakeLoginReply(reply);
    }
    return {};
}

std::optional<uint16_t> KNetIO::TakeLoginReply(const ServiceReply& reply) {
    if (const auto answer = RecordIn<common::ServiceLoginReply>(reply)) {
        const auto rights = static_cast<uint16_t>(answer->rights);
        if (rights == kRefused && !link_.IsOpen(kRefusalMillis)) {
            Disconnect();
            return kRefused;
        }
        stage_ = Stage::kLoggedIn;
        nextSign_ = platform::TickMillis() + kIdleMillis;
        awaitsSign_ = false;
        wasEnded_ = false;
        hasDayTrades_ = true;
        return rights;
    }
    const bool isLoggedInTwice = reply.error == common::kServiceLoggedInTwice;
    if (isLoggedInTwice && wasEnded_) {
        Disconnect();
    } else if (isLoggedInTwice && !std::exchange(isRepeated_, true)) {
        // The refusal has ended the dead link too.
        BeginLink();
    } else {
        // The service may have let this link in, and count it from now on.
        if (!link_.WasEnded()) wasEnded_ = false;
        LogOut();
    }
    return {};
}

// Any answer will do: there is no security without a code.
void KNetIO::WatchLink() {
    if (awaitsSign_) {
        const ServiceReply reply = link_.ReceiveReply(ServiceFunction::kQuote, Deadline(0));
        if (reply.ending == Ending::kTimedOut && !stageEnd_.HasCome()) return;
        awaitsSign_ = false;
        if (reply.ending == Ending::kTimedOut || reply.ending == Ending::kLost) LoseLink();
    } else if (platform::TickMillis() >= nextSign_) {
        nextSign_ = platform::TickMillis() + kIdleMillis;
        stageEnd_ = Deadline(ServiceLink::kReplyMillis);
        awaitsSign_ = link_.SendRequest(ServiceFunction::kQuote, common::RecordBytes(SecurityOf({})));
        if (!awaitsSign_) LoseLink();
    }
}

void KNetIO::LoseLink() {
    wasEnded_ = link_.WasEnded();
    if (wasEnded_) nextLogin_ = std::max(nextLogin_, platform::TickMillis() + kEndedPauseMillis);
    LogOut();
}

void KNetIO::LogOut() {
    link_.Close();
    stage_ = Stage::kLoggedOut;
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
    if (!IsConnected()) return {};
    // The reply to this request is a sign too.
    nextSign_ = platform::TickMillis() + kIdleMillis;
    awaitsSign_ = false;
    ServiceReply reply = link_.Ask(function, body, form);
    if (reply.ending == Ending::kTimedOut && function == ServiceFunction::kDayTrades)
        hasDayTrades_ = false;
    else if (reply.ending == Ending::kTimedOut || reply.ending == Ending::kLost)
        LoseLink();
    return reply;
}

}  // namespace terminal
