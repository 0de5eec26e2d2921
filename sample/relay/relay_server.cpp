/*
 * Serves relay drivers by answering their requests from the market a client has logged in to and
 * sending that market's pushes on. Requests enter through Take, which keeps one Client a link, and
 * Answer, which refuses other requests until LogIn has set the client's market. A market info
 * request makes the client collect pushes in missed; table requests follow, and Register sends
 * what was collected and turns on live pushes. Markets enter through the functions of HostBlock,
 * which find the server by current_ and work on the same clients_ under mutex_.
 */
#include "sample/relay/relay_server.h"

#include <algorithm>
#include <utility>

#include "PublicLibrary/EngineLib/UnitCode/Crypto/crypto.h"
#include "common/text.h"
#include "common/wire/driver_records.h"
#include "sample/day/failure.h"

namespace sample {

using common::Bytes;
using engine::Failed;

namespace {

// Long tables take more than one request.
constexpr uint32_t kAnswerBytes = 32 << 10;

constexpr uint16_t kRefusal = 0xFFFF;

}  // namespace

// Stop runs while the derived members still exist, since Take works on clients_. The block's
// functions use current_ without a check, so no market may push or reset once it is null.
RelayServer::~RelayServer() {
    Stop();
    current_ = nullptr;
}

common::DriverHostBlock RelayServer::HostBlock() {
    common::DriverHostBlock block{};
    block.bufferSize = kAnswerBytes;
    block.maxFrameSize = common::kMaxFrameBody;
    // The lambdas capture nothing and read current_ at the time of the call, so a market may be
    // given the block before the server is constructed.
    block.receive = [](uint8_t, uint8_t dataKind, const void* data, uint16_t length, uint8_t market, uint16_t,
                       uint8_t) { current_->PassOn(market, dataKind, common::BytesOf(data, length)); };
    block.reset = [](uint8_t market, uint16_t) {
        current_->DropClients(market);
        return 0;
    };
    return block;
}

void RelayServer::Take(const Message& message, Bytes body) {
    // A new link starts from an empty Client, so nothing of a login survives when a link number
    // comes again.
    if (message.kind == engine::IocpMessageKind::kConnected)
        clients_[message.link] = {};
    else if (message.kind == engine::IocpMessageKind::kRequest)
        Answer(message, body);
    else
        clients_.erase(message.link);
}

void RelayServer::Answer(const Message& message, Bytes body) {
    const auto found = clients_.find(message.link);
    // A request on an unknown link or of another class gets no answer at all, not even a refusal.
    if (found == clients_.end() || message.type1 != common::kMarketDataClass) return;
    Client& client = found->second;
    if (client.isSilent) return;
    // The fault script is asked ahead of the login, so that a login can be refused by it too.
    if (faults_.TakesRefusal(message.type2)) return Refuse(message, "暂时没有数据");
    if (message.type2 == common::kRelayLogin) return LogIn(message, body, client);
    // The first byte of a body names the market. It must be the one logged in to, so a client
    // cannot read another market's tables.
    if (client.market == 0 || body.empty() || body[0] != client.market) return Refuse(message, "没有登录");
    switch (message.type2) {
        case common::kRelayMarketInfo:
            return AnswerMarketInfo(message, client);
        case common::kRelayRegisterPushes:
            return Register(message, client);
        default:
            // The lookup cannot fail: LogIn sets client.market only to a number it has found in
            // markets_.
            return AnswerTable(message, body, *markets_.at(client.market).source);
    }
}

void RelayServer::LogIn(const Message& message, Bytes body, Client& client) {
    // Whatever came before is dropped first, so a failed second login leaves the client logged
    // out.
    client = {};
    common::RelayLogin login{};
    if (body.size() == sizeof(login))
        engine::MDes::DecryptEcb(body, common::MutableRecordBytes(login), common::BytesOf(access_.key));
    const auto market = markets_.find(login.market);
    // One text covers a wrong login, an unknown market and a driver of the wrong kind, so the
    // answer does not tell which it was.
    if (!access_.Admits(login) || market == markets_.end() || market->second.driverKind != login.driverKind)
        return Refuse(message, "用户名或密码错误");
    client.market = login.market;
    Send(message, {});
}

void RelayServer::AnswerMarketInfo(const Message& message, Client& client) {
    common::DriverMarketInfo info{};
    std::vector<common::DriverMarketType> types;
    // A refusal here leaves the client's flags and its collected pushes as they were.
    if (!markets_.at(client.market).source->GetMarketInfo(info, types)) return Refuse(message, "没有行情");
    // From here on PassOn collects pushes instead of sending them. A client that fetches a second
    // time starts with an empty list, or it would get old pushes again.
    client.isLoading = true;
    client.isRegistered = false;
    client.missed.clear();
    if (faults_.Takes(kWrongCount)) ++info.codeCount;
    // Only the first kRelayMarketInfoSize bytes of the record are sent, and the types follow
    // directly behind them.
    std::string body(common::RecordText(info).substr(0, common::kRelayMarketInfoSize));
    body += common::TextOf(common::ArrayBytes(types));
    Send(message, common::BytesOf(body));
}

void RelayServer::AnswerTable(const Message& message, Bytes body, const RelayMarket& market) {
    common::ByteReader reader(body);
    const auto start = reader.Read<common::RelayTableRequest>();
    std::array<uint8_t, common::kFrameBufferSize> frame;
    common::DriverFrameRequest request{};
    request.frameClass = common::kMarketDataClass;
    request.dataKind = message.type2;
    request.start = &start;
    request.startSize = sizeof(start);
    request.outputSize = frame.size();
    common::DriverFrameResult result{};
    // A body too short for the request counts as no frames and is refused below.
    const int32_t frames = reader.Ok() ? market.GetDataFrameCount(request, result) : 0;
    if (frames <= 0) return Refuse(message, "没有这种数据");

    const int blocks = std::min(frames, common::kMostRelayBlocks);
    // More is to come if the source has not reached its end or if the limit cut its frames.
    const bool asksOn = !result.hasAll || blocks < frames;
    for (int i = 0; i < blocks; ++i) {
        request.frameIndex = static_cast<uint16_t>(i);
        result.output = frame.data();
        const int32_t size = market.GetOneDataFrame(request, result);
        if (size <= 0) return Refuse(message, "没有这种数据");
        // The fault is asked for last, so its line stays in the script until an answer has more
        // than one block.
        if (i == 0 && blocks > 1 && faults_.Takes(kSkipBlock)) continue;
        // The last block's number tells whether to ask on. Of three blocks the numbers are 0, 1, 2
        // at the end of a table, but 0, 1, 3 if more follows.
        Send(message, Bytes(frame).first(size), blocks, i + 1 == blocks && asksOn ? i + 1 : i);
    }
}

void RelayServer::Register(const Message& message, Client& client) {
    // The empty answer goes out ahead of the collected pushes, so the driver sees its registration
    // confirmed first.
    Send(message, {});
    client.isLoading = false;
    client.isRegistered = true;
    for (const Push& push : std::exchange(client.missed, {}))
        SendPush(message.link, push.dataKind, push.body);
}

// The engine makes a block's tag of both numbers.
void RelayServer::Send(const Message& message, Bytes body, int blocks, int block) {
    server_.SendResponse(message.link,
                         {.flag = message.flag,
                          .type1 = message.type1,
                          .type2 = message.type2,
                          .code = message.code,
                          .major = static_cast<uint8_t>(blocks),
                          .minor = static_cast<uint8_t>(block)},
                         body);
}

void RelayServer::Refuse(const Message& message, std::string_view reason) {
    server_.SendError(message.link,
                      {.flag = message.flag,
                       .type1 = message.type1,
                       .type2 = message.type2,
                       .code = message.code,
                       .result = kRefusal},
                      common::BytesOf(reason));
}

void RelayServer::PassOn(uint8_t market, uint8_t dataKind, Bytes body) {
    const std::scoped_lock hold(mutex_);
    for (auto& [link, client] : clients_) {
        if (client.market != market) continue;
        // The body is a view of the caller's data, so a push that has to wait is copied.
        if (client.isLoading) client.missed.push_back({dataKind, {body.begin(), body.end()}});
        if (!client.isRegistered) continue;
        // Once silent, a client stays so for the life of its link, because Answer ignores its
        // requests too, a new login among them.
        client.isSilent |= faults_.Takes(kFallSilent);
        if (client.isSilent) continue;
        if (faults_.Takes(kChangeDate)) PushOtherDate(link, market, dataKind);
        SendPush(link, dataKind, body);
    }
}

// A driver that has lost a push fetches all anew.
void RelayServer::SendPush(uint32_t link, uint8_t dataKind, Bytes body) {
    const engine::PacketFields fields{
        .type1 = common::kMarketDataClass, .type2 = dataKind, .code = pushSequence_};
    pushSequence_ = pushSequence_ == UINT16_MAX ? common::kFirstPushSequence : pushSequence_ + 1;
    // The number is used up even if sending fails. The link is then closed, so that the driver
    // does not go on with a gap.
    if (Failed(server_.SendPush(link, fields, body, true))) server_.CloseLink(link, false);
}

void RelayServer::PushOtherDate(uint32_t link, uint8_t market, uint8_t dataKind) {
    common::DriverMarketInfo info{};
    std::vector<common::DriverMarketType> types;
    markets_.at(market).source->GetMarketInfo(info, types);
    // Only the date is changed, to one more than the market's own; time and state are the real
    // ones.
    const common::MarketStatusRecord status{market, info.date + 1, info.time, info.state};
    const uint32_t time = info.time;
    const std::string body = std::string(common::RecordText(time)) +
                             static_cast<char>(common::QuoteItem::kMarketStatus) +
                             std::string(common::RecordText(status));
    SendPush(link, dataKind, common::BytesOf(body));
}

void RelayServer::DropClients(uint8_t market) {
    const std::scoped_lock hold(mutex_);
    // Closing does not touch clients_, which would upset this loop; the entry is erased in Take.
    for (const auto& [link, client] : clients_)
        if (client.market == market) server_.CloseLink(link, false);
}

}  // namespace sample
