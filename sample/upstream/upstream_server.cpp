#include "sample/upstream/upstream_server.h"

#include <random>

#include "common/text.h"
#include "common/wire/frames.h"

namespace sample {

using common::Bytes;
using common::UpstreamFunction;

namespace {

constexpr int16_t kRefused = -2;
constexpr size_t kLeastCompressedAnswer = 1000;

MessageData DataOf(std::string_view text) { return {text.begin(), text.end()}; }

std::string MakeBlock() {
    std::random_device random;
    std::string block;
    while (block.size() < common::kRegistrationBlock) block += static_cast<char>(random());
    return block;
}

}  // namespace

UpstreamPorts UpstreamServer::Start() {
    // The engine's answer would be no heartbeat to these clients.
    server_.SetKeepAliveAnswer(false);
    const std::scoped_lock hold(mutex_);
    const std::vector<uint16_t> ports = ListenOn(2);
    return ports_ = {ports[0], ports[1]};
}

void UpstreamServer::Take(const Message& message, Bytes body) {
    if (message.kind == engine::IocpMessageKind::kConnected)
        clients_[message.link] = {};
    else if (message.kind != engine::IocpMessageKind::kRequest)
        clients_.erase(message.link);
    else if (const auto client = clients_.find(message.link); client != clients_.end())
        Answer(message, body, client->second);
}

void UpstreamServer::Answer(const Message& message, Bytes body, Client& client) {
    if (message.type1 != common::kUpstreamFamily || client.isSilent) return;
    if (faults_.TakesSilence(message.type2)) return;
    if (faults_.TakesRefusal(message.type2)) return Refuse(message, kRefused);
    const auto function = UpstreamFunction{message.type2};
    const bool isForPushes = message.listeningPort == ports_.pushes;
    if (isForPushes != (function == UpstreamFunction::kRegister)) return Refuse(message, kRefused);
    if (isForPushes) return Register(message, body, client);
    if (function == UpstreamFunction::kLogin) return LogIn(message, body, client);
    if (!client.isLoggedIn) return Refuse(message, kRefused);
    if (function == UpstreamFunction::kMarketInfo) return AnswerMarketInfo(message);
    AnswerTable(message, body);
}

void UpstreamServer::LogIn(const Message& message, Bytes body, Client& client) {
    client.isLoggedIn = access_.Admits(common::ByteReader(body).Read<common::UpstreamLogin>());
    if (!client.isLoggedIn) return Refuse(message, kRefused);
    const std::string block = MakeBlock();
    blocks_.insert(block);
    const uint16_t size = common::kRegistrationBlock;
    MessageData answer = DataOf(std::string(common::RecordText(size)) + block);
    if (faults_.Takes(kShortLogin)) answer.resize(answer.size() / 2);
    Reply(message, {&answer, 1});
}

void UpstreamServer::Register(const Message& message, Bytes body, Client& client) {
    const auto registration = common::ByteReader(body).Read<common::UpstreamRegistration>();
    const auto market = markets_.find(registration.market);
    const std::string block(common::TextOf(common::BytesOf(registration.block, sizeof(registration.block))));
    if (market == markets_.end() || !blocks_.contains(block)) return Refuse(message, kRefused);
    Reply(message, {});
    client.market = &market->second;
    for (const UpstreamPush& push : market->second.TellAll()) PushTo(message.link, client, push);
}

void UpstreamServer::AnswerMarketInfo(const Message& message) {
    const bool isWrong = faults_.Takes(kWrongCount), isOld = faults_.Takes(kOldDate);
    std::string answer(common::kBeforeUpstreamMarkets, '\0');
    for (const auto& [number, market] : markets_) {
        common::UpstreamMarket info = market.GetInfo();
        info.codeCount -= isWrong;
        info.date -= isOld;
        answer += common::RecordText(info);
        answer += common::TextOf(common::ArrayBytes(market.GetTypes()));
    }
    Reply(message, {{DataOf(answer)}});
}

void UpstreamServer::AnswerTable(const Message& message, Bytes body) {
    // Requests end where their function needs no more.
    common::UpstreamPage page{common::kUpstreamShanghaiL2, 0};
    std::ranges::copy(body.first(std::min(body.size(), sizeof(page))),
                      common::MutableRecordBytes(page).begin());
    const auto market = markets_.find(page.market);
    if (market == markets_.end()) return Refuse(message, kRefused);
    const auto function = UpstreamFunction{message.type2};
    std::vector<MessageData> frames = market->second.Answer(function, page.start);
    const bool isPage = function == UpstreamFunction::kStocksL1 || function == UpstreamFunction::kStocksL2;
    if (frames.empty() || (isPage && faults_.Takes(kNoPages))) return Refuse(message, common::kNoSuchPage);
    if (isPage && faults_.Takes(kRepeatPage))
        std::memcpy(frames.back().data(), &page.start, sizeof(page.start));
    Reply(message, frames);
}

void UpstreamServer::Refuse(const Message& message, int16_t status) {
    Send(message.link, {message.code, message.type1, UpstreamFunction{message.type2}, status}, {});
}

// At least one frame, which may be empty.
void UpstreamServer::Reply(const Message& message, std::span<const MessageData> frames) {
    const size_t count = std::max<size_t>(frames.size(), 1);
    for (size_t i = 0; i < count; ++i)
        Send(message.link,
             {message.code, message.type1, UpstreamFunction{message.type2},
              static_cast<int16_t>(count * common::kFramesInStatus + i)},
             frames.empty() ? Bytes() : frames[i]);
}

void UpstreamServer::Follow(const MadeDay& day, int second) {
    const std::scoped_lock hold(mutex_);
    for (auto& [number, market] : markets_) {
        const std::vector<UpstreamPush> pushes = market.Follow(day, second);
        for (auto& [link, client] : clients_)
            if (client.market == &market)
                for (const UpstreamPush& push : pushes) PushTo(link, client, push);
    }
}

void UpstreamServer::Push(uint8_t market, const UpstreamPush& push) {
    const std::scoped_lock hold(mutex_);
    for (auto& [link, client] : clients_)
        if (client.market && client.market->GetNumber() == market) PushTo(link, client, push);
}

size_t UpstreamServer::CountLinks() {
    const std::scoped_lock hold(mutex_);
    return clients_.size();
}

void UpstreamServer::PushTo(uint32_t link, Client& client, const UpstreamPush& push) {
    client.isSilent |= faults_.Takes(kFallSilent);
    if (client.isSilent) return;
    if (faults_.Takes(kHangUp)) server_.CloseLink(link, false);
    if (faults_.Takes(kChangeDate)) SendPush(link, client.market->TellTime(1));
    if (faults_.Takes(kWrongPlace)) SendPush(link, client.market->TellStranger());
    SendPush(link, push);
}

void UpstreamServer::SendPush(uint32_t link, const UpstreamPush& push) {
    Send(link, {pushSequence_, common::kUpstreamFamily, push.function, common::kFramesInStatus}, push.data);
    if (++pushSequence_ == common::kUpstreamPushEnd) pushSequence_ = common::kFirstUpstreamPush;
}

void UpstreamServer::Send(uint32_t link, const common::UpstreamReplyHead& head, Bytes data) {
    MessageData body(common::RecordBytes(head).begin(), common::RecordBytes(head).end());
    body.insert(body.end(), data.begin(), data.end());
    uint16_t flags = 0;
    if (head.sequence < common::kFirstUpstreamPush && data.size() >= kLeastCompressedAnswer) {
        MessageData packed(body.size());
        const common::Result size = codec_->Compress(body, packed);
        if (size > 0) {
            packed.resize(size);
            body = std::move(packed);
            flags = common::kFrameCompressed;
        }
    }
    common::ShortFrame frame = common::HeadForBody(body);
    frame.lengthWord |= flags;
    if (head.sequence >= common::kFirstUpstreamPush && faults_.Takes(kBreakFrame)) ++frame.crc;
    body.insert(body.begin(), common::RecordBytes(frame).begin(), common::RecordBytes(frame).end());
    if (engine::Failed(server_.SendRaw(link, body))) server_.CloseLink(link, false);
}

}  // namespace sample
