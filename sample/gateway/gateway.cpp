#include "sample/gateway/gateway.h"

#include <array>
#include <utility>

#include "sample/day/failure.h"

namespace sample {

using common::Bytes;
using platform::Failed;

namespace {

constexpr uint64_t kListenerKey = 0;
constexpr int kBacklog = 16;
constexpr size_t kLongestInput = 4096;
// Who takes less of what it is sent has to begin anew. The largest market's state is much smaller.
constexpr size_t kMostWaitingBytes = 128 << 20;

void Append(GatewayBytes& bytes, Bytes more) { bytes.insert(bytes.end(), more.begin(), more.end()); }

template <size_t kWidth>
bool HoldsText(const char (&field)[kWidth], std::string_view text) {
    char right[kWidth];
    common::SetBlankFilled(right, text);
    return std::ranges::equal(field, right);
}

}  // namespace

Gateway::~Gateway() {
    thread_.RequestStop();
    thread_.WaitForEnd(platform::kForever);
    for (const auto& [key, client] : clients_) platform::CloseSocket(client.socket);
    if (listener_ != platform::kNoSocket) platform::CloseSocket(listener_);
}

uint16_t Gateway::Start() {
    const std::string subject = "gateway";
    listener_ = platform::CreateSocket(platform::SocketKind::kStream);
    Require(listener_, subject);
    Require(platform::Bind(listener_, {platform::ParseAddress("127.0.0.1"), 0}, false), subject);
    Require(platform::Listen(listener_, kBacklog), subject);
    Require(platform::SetBlocking(listener_, false), subject);
    Require(sockets_.Open(), subject);
    Require(sockets_.Add(listener_, kListenerKey, true, false), subject);
    platform::SocketAddress address;
    Require(platform::GetLocalAddress(listener_, address), subject);
    Require(thread_.Start(subject, [this] { Run(); }), subject);
    return address.port;
}

void Gateway::Follow(const MadeDay& day, int second) {
    const std::scoped_lock hold(mutex_);
    if (date_ != day.GetDate()) snapshots_.clear();
    date_ = day.GetDate();
    snapshots_.resize(day.GetListing().size());

    time_ = MakeTimeMessage(day, second);
    GatewayBytes changes = time_;
    for (size_t i = 0; i < snapshots_.size(); ++i) {
        if (day.GetListing()[i].market != kShenzhen) continue;
        GatewayBytes snapshot = MakeSnapshot(day, i, second);
        if (TellTheSame(snapshot, snapshots_[i])) continue;
        Append(changes, snapshot);
        snapshots_[i] = std::move(snapshot);
    }
    // Within the first snapshot.
    const size_t cut = time_.size() + sizeof(common::GatewaySnapshot);
    const bool ends = cutsNextMessage_ && changes.size() > cut;
    if (ends) {
        changes.resize(cut);
        cutsNextMessage_ = false;
    }
    for (auto& [key, client] : clients_) {
        if (!client.isLoggedOn || client.endsBehindOutput) continue;
        client.endsBehindOutput = ends || client.output.size() > kMostWaitingBytes;
        Send(client, changes);
    }
}

void Gateway::CutNextMessage() {
    const std::scoped_lock hold(mutex_);
    cutsNextMessage_ = true;
}

int Gateway::CountLogons() {
    const std::scoped_lock hold(mutex_);
    return logons_;
}

void Gateway::Run() {
    std::array<platform::ReadySocket, 16> ready;
    while (!platform::StopRequested()) {
        const platform::Result count = sockets_.Wait(ready, platform::kForever);
        const std::scoped_lock hold(mutex_);
        for (int i = 0; i < count; ++i) {
            if (ready[i].key == kListenerKey) {
                Accept();
                continue;
            }
            const auto client = clients_.find(ready[i].key);
            if (client == clients_.end() || Serve(client->second, ready[i])) continue;
            sockets_.Remove(client->second.socket);
            platform::CloseSocket(client->second.socket);
            clients_.erase(client);
        }
    }
}

void Gateway::Accept() {
    platform::SocketAddress peer;
    const platform::SocketHandle socket = platform::Accept(listener_, peer);
    if (Failed(socket)) return;
    const uint64_t key = nextKey_++;
    clients_.emplace(key, Client{.key = key, .socket = socket});
    sockets_.Add(socket, key, true, false);
}

bool Gateway::Serve(Client& client, const platform::ReadySocket& ready) {
    return (!ready.canRead || Receive(client)) && (!ready.canWrite || SendOutput(client));
}

bool Gateway::Receive(Client& client) {
    std::array<uint8_t, 4096> buffer;
    const platform::Result length = platform::Receive(client.socket, buffer);
    if (length <= 0) return length == platform::kWouldBlock;
    Append(client.input, Bytes(buffer).first(length));
    Bytes rest = client.input;
    for (common::GatewayMessageView message; common::TakeGatewayMessage(rest, message);)
        if (!Answer(client, message)) return false;
    client.input = {rest.begin(), rest.end()};
    return client.input.size() < kLongestInput;
}

// False for a client that has to go.
bool Gateway::Answer(Client& client, const common::GatewayMessageView& message) {
    if (!client.isLoggedOn) {
        if (message.type != common::kGatewayLogon || !IsRightLogon(message.body)) return false;
        client.isLoggedOn = true;
        ++logons_;
        Send(client, time_);
        for (const GatewayBytes& snapshot : snapshots_) Send(client, snapshot);
    } else if (message.type == common::kGatewayHeartbeat) {
        Send(client, message.whole);
    }
    return true;
}

bool Gateway::IsRightLogon(Bytes body) const {
    common::ByteReader reader(body);
    const auto logon = reader.Read<common::GatewayLogon>();
    return reader.Ok() && HoldsText(logon.sender, access_.sender) &&
           HoldsText(logon.target, access_.target) && HoldsText(logon.password, access_.password) &&
           HoldsText(logon.version, access_.version);
}

void Gateway::Send(Client& client, Bytes bytes) {
    Append(client.output, bytes);
    sockets_.Change(client.socket, client.key, true, true);
}

bool Gateway::SendOutput(Client& client) {
    const platform::Result sent = platform::Send(client.socket, client.output);
    if (Failed(sent) && sent != platform::kWouldBlock) return false;
    if (sent > 0) client.output.erase(client.output.begin(), client.output.begin() + sent);
    if (!client.output.empty()) return true;
    sockets_.Change(client.socket, client.key, true, false);
    return !client.endsBehindOutput;
}

}  // namespace sample
