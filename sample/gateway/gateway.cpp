/*
 * Serves clients on this machine from one thread, Run, which accepts them, reads and answers their
 * messages and sends what waits for them. Follow, called from outside, compares the day with the
 * messages last told and only appends the changes to the clients' outputs; the sending is left to
 * Run. Both work under the mutex, but Run waits for sockets without it. The last messages are kept
 * ready-made, so that a newcomer gets the whole state from GetState and then the same changes as
 * the others. Start has to come before clients can connect.
 */
#include "sample/gateway/gateway.h"

#include <array>
#include <utility>

#include "platform/clock.h"
#include "sample/day/failure.h"
#include "sample/gateway/announcements.h"

namespace sample {

using common::Bytes;
using platform::Failed;

namespace {

// Clients' keys count up from 1, so none of them is taken for the listener.
constexpr uint64_t kListenerKey = 0;
constexpr int kBacklog = 16;
constexpr size_t kLongestInput = 4096;
// Who takes less of what it is sent has to begin anew. The largest market's state is much smaller.
constexpr size_t kMostWaitingBytes = 128 << 20;
// Fewer than any message has.
constexpr size_t kCutBytes = 10;

void Append(GatewayBytes& bytes, Bytes more) { bytes.insert(bytes.end(), more.begin(), more.end()); }

}  // namespace

Gateway::~Gateway() {
    thread_.RequestStop();
    // The thread has to be over before the sockets are closed, since Run uses them. After that
    // nobody else does, and no lock is needed.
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
    // A connection can be gone again before it is accepted. A blocking listener would then halt
    // Run while it holds the mutex.
    Require(platform::SetBlocking(listener_, false), subject);
    Require(sockets_.Open(), subject);
    Require(sockets_.Add(listener_, kListenerKey, true, false), subject);
    platform::SocketAddress address;
    Require(platform::GetLocalAddress(listener_, address), subject);
    // Comes last, as Run uses the listener and the set of sockets at once.
    Require(thread_.Start(subject, [this] { Run(); }), subject);
    return address.port;
}

void Gateway::Follow(const MadeDay& day, int second) {
    const std::scoped_lock hold(mutex_);
    GatewayBytes changes;
    // No date has been told at first, so the first call comes here too. With the old snapshots
    // gone, the new day's are compared with empty ones, and clients that stay logged on get the
    // new announcements as well.
    if (date_ != day.GetDate()) {
        date_ = day.GetDate();
        snapshots_.clear();
        changes = announcements_ = MakeAnnouncements(day, second);
    }
    snapshots_.resize(day.GetListing().size());

    time_ = MakeTimeMessage(day, second);
    Append(changes, time_);
    // The time is told on each call. Only what grows beyond this size is a quote.
    const size_t withoutQuotes = changes.size();
    for (size_t i = 0; i < snapshots_.size(); ++i) {
        if (!day.GetListing()[i].IsOfShenzhenFeed()) continue;
        GatewayBytes snapshot = MakeSnapshot(day, i, second);
        if (TellTheSame(snapshot, snapshots_[i])) continue;
        Append(changes, snapshot);
        snapshots_[i] = std::move(snapshot);
    }
    // The order matters: without a changed quote the request to cut isn't used up and waits for a
    // later call.
    const bool ends = changes.size() > withoutQuotes && std::exchange(cutsNextMessage_, false);
    for (auto& [key, client] : clients_) {
        // Who hasn't logged on yet misses nothing, as Receive gives him the whole state at his
        // logon. Who is about to go gets nothing more.
        if (!client.session || !client.session->IsLoggedOn() || client.endsBehindOutput) continue;
        // Looks at what was waiting before these changes. A client beyond the limit still gets
        // them, but nothing after, and is closed once all is sent.
        client.endsBehindOutput = ends || client.output.size() > kMostWaitingBytes;
        client.session->Tell(changes, client.output);
        if (ends) client.output.resize(client.output.size() - kCutBytes);
        // Asking for room to write wakes Run, which does the sending.
        sockets_.Change(client.socket, key, true, true);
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
    constexpr int kLookMillis = 500;
    std::array<platform::ReadySocket, 16> ready;
    while (!platform::StopRequested()) {
        // Waits without the mutex, so that Follow isn't held up. After half a second at the latest
        // it looks again for silent clients and a request to stop.
        const platform::Result count = sockets_.Wait(ready, kLookMillis);
        const std::scoped_lock hold(mutex_);
        CloseSilent();
        for (int i = 0; i < count; ++i) {
            if (ready[i].key == kListenerKey) {
                Accept();
                continue;
            }
            // CloseSilent may have closed this client after the wait reported it. Keys aren't used
            // again, so the search then finds nothing rather than a newer client.
            const auto client = clients_.find(ready[i].key);
            if (client != clients_.end() && !Serve(client->second, ready[i])) Close(client->first);
        }
    }
}

void Gateway::CloseSilent() {
    const uint64_t now = platform::TickMillis();
    // The keys are gathered first, since Close erases from the map that is being walked through.
    std::vector<uint64_t> silent;
    for (const auto& [key, client] : clients_) {
        const uint32_t seconds = client.session ? client.session->GetHeartbeatSeconds() : 0;
        // With a heartbeat of 3 seconds a client goes after more than 6000 milliseconds of
        // silence. Before the logon the seconds are 0, and there is no limit.
        if (seconds > 0 && now - client.heardAt > uint64_t{2000} * seconds) silent.push_back(key);
    }
    for (const uint64_t key : silent) Close(key);
}

void Gateway::Close(uint64_t key) {
    const auto client = clients_.find(key);
    // Leaves the set while the handle is still this client's; once closed, the system may give the
    // same handle to another socket.
    sockets_.Remove(client->second.socket);
    platform::CloseSocket(client->second.socket);
    clients_.erase(client);
}

void Gateway::Accept() {
    platform::SocketAddress peer;
    const platform::SocketHandle socket = platform::Accept(listener_, peer);
    if (Failed(socket)) return;
    const uint64_t key = nextKey_++;
    clients_.emplace(key, Client{.key = key, .socket = socket, .heardAt = platform::TickMillis()});
    sockets_.Add(socket, key, true, false);
}

bool Gateway::Serve(Client& client, const platform::ReadySocket& ready) {
    return (!ready.canRead || Receive(client)) && (!ready.canWrite || SendOutput(client));
}

bool Gateway::Receive(Client& client) {
    std::array<uint8_t, 4096> buffer;
    const platform::Result length = platform::Receive(client.socket, buffer);
    // 0 means that the client has closed its side, and less than 0 an error. Only when there was
    // just nothing to read does the connection go on.
    if (length <= 0) return length == platform::kWouldBlock;
    client.heardAt = platform::TickMillis();
    Append(client.input, Bytes(buffer).first(length));
    // At least one byte has just been appended, so there is a first one.
    if (!client.session) client.session = GatewaySession::Begin(client.input.front(), access_);
    const bool wasLoggedOn = client.session->IsLoggedOn();
    Bytes rest = client.input;
    if (!client.session->Answer(rest, client.output)) {
        // The refusal is still in the output. So the connection stays until it is sent, but
        // nothing more is read from it.
        client.endsBehindOutput = true;
        sockets_.Change(client.socket, client.key, false, true);
        return true;
    }
    // What is left is the beginning of a message. It is copied into a new vector before the old
    // one, into which rest points, is let go.
    client.input = {rest.begin(), rest.end()};
    if (client.session->IsLoggedOn() && !wasLoggedOn) {
        ++logons_;
        // Follows the answer to the logon in the output. As the mutex is held, no change can fall
        // between this state and the next call of Follow.
        client.session->Tell(GetState(), client.output);
    }
    sockets_.Change(client.socket, client.key, true, true);
    // Who sends 4096 bytes or more that don't end in a whole message is closed.
    return client.input.size() < kLongestInput;
}

// In the order that Follow uses. The caller holds the mutex.
GatewayBytes Gateway::GetState() const {
    GatewayBytes state = announcements_;
    Append(state, time_);
    for (const GatewayBytes& snapshot : snapshots_) Append(state, snapshot);
    return state;
}

bool Gateway::SendOutput(Client& client) {
    const platform::Result sent = platform::Send(client.socket, client.output);
    if (Failed(sent) && sent != platform::kWouldBlock) return false;
    if (sent > 0) client.output.erase(client.output.begin(), client.output.begin() + sent);
    if (!client.output.empty()) return true;
    // Without this, a socket with room to write would wake Run again and again with nothing to
    // send.
    sockets_.Change(client.socket, client.key, true, false);
    return !client.endsBehindOutput;
}

}  // namespace sample
