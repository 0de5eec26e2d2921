#include "transcoder/net/service/service_port.h"

#include <algorithm>
#include <array>

#include "common/text.h"
#include "common/wire/data_service.h"
#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/net/service/log_codes.h"

namespace transcoder {

namespace {

using common::Failed;
using platform::Result;

constexpr int kBacklog = 100;
// Between two looks at the other connections, so that nobody waits for one who connects without end.
constexpr int kMostAccepted = 16;
constexpr int kNoFreeSocketMillis = 50;
constexpr uint64_t kNever = UINT64_MAX;
// In the set of sockets; connections begin at 1.
constexpr uint64_t kListenerKey = 0;

}  // namespace

struct ServicePort::Connection {
    uint64_t number;
    platform::SocketHandle socket;
    std::string address;
    uint64_t loginBy;
    bool isLoggedIn = false;
    bool isWatchedForRead = true;
    bool isWatchedForWrite = false;

    // Room for the longest frame.
    std::array<uint8_t, sizeof(common::ShortFrame) + common::kFrameLengthMask> received;
    size_t receivedSize = 0;

    // From a request until its answer has left.
    bool isAnswering = false;
    TerminalAnswer answer;
    // kNever while the answer is being made, and once it is being sent.
    uint64_t answerAt = kNever;

    std::vector<uint8_t> sending;
    size_t sent = 0;
    bool isSendingAnswer = false;
    uint64_t stalledAt = kNever;

    bool IsOpen() const { return socket != platform::kNoSocket; }
    bool HasToSend() const { return sent < sending.size(); }
    uint64_t ClosesAt() const {
        if (HasToSend()) return stalledAt;
        return isLoggedIn || isAnswering ? kNever : loginBy;
    }
    uint64_t NextEvent() const { return HasToSend() ? stalledAt : std::min(ClosesAt(), answerAt); }
};

ServicePort::ServicePort(AnswerRequest answer) : answer_(std::move(answer)) {}

ServicePort::~ServicePort() { Stop(); }

ServicePort::Step ServicePort::Listen(uint16_t port) {
    const Result socket = platform::CreateSocket(platform::SocketKind::kStream);
    const auto fails = [this](Result result) { return Failed(listenFailure_ = result); };
    if (fails(socket)) return Step::kSocket;
    const auto failedAt = [&] {
        if (fails(platform::SetBlocking(socket, false))) return Step::kNonBlocking;
        if (fails(platform::Bind(socket, {platform::kAnyAddress, port}, true))) return Step::kBind;
        return fails(platform::Listen(socket, kBacklog)) ? Step::kListen : Step::kDone;
    };
    const Step step = failedAt();
    if (step == Step::kDone)
        listener_ = socket;
    else
        platform::CloseSocket(socket);
    return step;
}

bool ServicePort::Start(const Limits& limits) {
    limits_ = limits;
    const auto start = [&] {
        if (!isSetOpen_ && Failed(ready_.Open())) return false;
        isSetOpen_ = true;
        if (Failed(ready_.Add(listener_, kListenerKey, true, false))) return false;
        for (int i = 0; i < limits.answerThreads; ++i) {
            answerThreads_.push_back(std::make_unique<platform::Thread>());
            if (Failed(answerThreads_.back()->Start("TerminalData", [this] { AnswerRequests(); })))
                return false;
        }
        return !Failed(thread_.Start("TerminalPort", [this] { Serve(); }));
    };
    if (start()) return true;
    Stop();
    return false;
}

void ServicePort::Stop() {
    for (const auto& thread : answerThreads_) thread->RequestStop();
    answerThreads_.clear();
    thread_.RequestStop();
    thread_.WaitForEnd(platform::kForever);
    for (const auto& [number, connection] : connections_) Close(*connection);
    DeleteClosed();
    if (listener_ != platform::kNoSocket) {
        if (isSetOpen_) ready_.Remove(listener_);
        platform::CloseSocket(listener_);
    }
    listener_ = platform::kNoSocket;
    requests_.clear();
    // Whoever pushes may still do so.
    const std::scoped_lock hold(lock_);
    terminals_.clear();
    hasTerminals_ = false;
    mail_ = {};
}

void ServicePort::Wake() {
    if (!isWoken_.exchange(true)) ready_.Wake();
}

void ServicePort::Serve() {
    std::array<platform::ReadySocket, 64> ready;
    while (!platform::StopRequested()) {
        const Result count = ready_.Wait(ready, MillisToWait());
        // Whatever is left from here on wakes anew.
        isWoken_ = false;
        for (int i = 0; i < count; ++i) {
            if (ready[i].key == kListenerKey) {
                AcceptSome();
            } else if (Connection* const connection = FindOpen(ready[i].key)) {
                Handle(*connection, ready[i]);
            }
        }
        TakeMail();
        SendWaiting();
        CloseOverdue();
        DeleteClosed();
    }
}

int ServicePort::MillisToWait() const {
    uint64_t deadline = kNever;
    for (const auto& [number, connection] : connections_)
        deadline = std::min(deadline, connection->NextEvent());
    if (deadline == kNever) return platform::kForever;
    const uint64_t now = platform::TickMillis();
    return deadline > now ? static_cast<int>(deadline - now) : 0;
}

ServicePort::Connection* ServicePort::FindOpen(uint64_t number) const {
    const auto found = connections_.find(number);
    return found != connections_.end() && found->second->IsOpen() ? found->second.get() : nullptr;
}

void ServicePort::AcceptSome() {
    for (int i = 0; i < kMostAccepted; ++i) {
        platform::SocketAddress peer;
        const Result socket = platform::Accept(listener_, peer);
        if (socket == platform::kWouldBlock) return;
        if (Failed(socket)) {
            // It stays ready as long as the program has no socket to spare.
            platform::SleepReal(kNoFreeSocketMillis);
            return;
        }
        const uint64_t number = ++lastNumber_;
        if (Failed(ready_.Add(socket, number, true, false))) {
            platform::CloseSocket(socket);
            continue;
        }
        auto connection = std::make_unique<Connection>();
        connection->number = number;
        connection->socket = socket;
        connection->address = platform::AddressText(peer.address);
        connection->loginBy = platform::TickMillis() + kLoginMillis;
        strangers_[connection->address].insert(number);
        ++strangerCount_;
        connections_.emplace(number, std::move(connection));
        ++connectionCount_;
        MakeRoom();
    }
}

// The newest one counts with its address, so that it can't cost a quieter one its place.
void ServicePort::MakeRoom() {
    if (strangerCount_ <= limits_.terminals) return;
    const auto order = [](const auto& entry) {
        return std::pair(entry.second.size(), UINT64_MAX - *entry.second.begin());
    };
    const uint64_t oldest = *std::ranges::max_element(strangers_, {}, order)->second.begin();
    Close(*connections_.at(oldest));
    connections_.erase(oldest);
    // Or others would wait for the answers to a flood of logins.
    const std::scoped_lock hold(requestsLock_);
    std::erase_if(requests_, [&](const Work& work) { return work.connection == oldest; });
}

void ServicePort::ForgetStranger(const Connection& connection) {
    const auto neighbours = strangers_.find(connection.address);
    neighbours->second.erase(connection.number);
    if (neighbours->second.empty()) strangers_.erase(neighbours);
    --strangerCount_;
}

void ServicePort::Handle(Connection& connection, const platform::ReadySocket& ready) {
    // Nothing is read while a request is answered: then this tells of a connection that has ended.
    if (ready.canRead && !connection.isWatchedForRead) return Close(connection);
    if (ready.canRead) Receive(connection);
    if (ready.canWrite && connection.IsOpen()) Send(connection);
}

void ServicePort::Receive(Connection& connection) {
    const common::MutableBytes room =
        common::MutableBytes(connection.received).subspan(connection.receivedSize);
    const Result size = platform::Receive(connection.socket, room);
    if (size == platform::kWouldBlock) return;
    if (size <= 0) return Close(connection, "用户[%llu]通讯连接被对方中断");
    connection.receivedSize += size;
    TakeRequest(connection);
}

// What is behind it waits for its turn.
void ServicePort::TakeRequest(Connection& connection) {
    TerminalRequest request;
    common::Bytes body;
    const common::Bytes received = common::Bytes(connection.received).first(connection.receivedSize);
    const Result size = common::CutShortFrame(received, request.head, body);
    if (Failed(size)) return Close(connection, "用户[%llu]通讯连接数据错误，中断连接");
    Watch(connection, size == 0, connection.isWatchedForWrite);
    if (size == 0) return;

    request.connection = connection.number;
    request.address = connection.address;
    request.body.assign(body.begin(), body.end());
    connection.isAnswering = true;
    std::copy(received.begin() + size, received.end(), connection.received.begin());
    connection.receivedSize -= size;
    {
        const std::scoped_lock hold(lock_);
        const auto terminal = terminals_.find(connection.number);
        request.isLoggedIn = terminal != terminals_.end();
        if (request.isLoggedIn) request.rights = terminal->second.login.rights;
    }
    Queue({connection.number, [this, request = std::move(request)]() mutable { return answer_(request); }});
}

void ServicePort::Queue(Work work) {
    const std::scoped_lock hold(requestsLock_);
    requests_.push_back(std::move(work));
    requestCount_.Release();
}

void ServicePort::AnswerRequests() {
    while (!platform::StopRequested()) {
        if (requestCount_.Wait(platform::kForever) != platform::WaitResult::kSignalled) continue;
        Work work;
        {
            const std::scoped_lock hold(requestsLock_);
            if (requests_.empty()) continue;
            work = std::move(requests_.front());
            requests_.pop_front();
        }
        TerminalAnswer answer = work.makeAnswer();
        {
            const std::scoped_lock hold(lock_);
            mail_.answers.emplace_back(work.connection, std::move(answer));
        }
        Wake();
    }
}

void ServicePort::TakeMail() {
    Mail mail;
    {
        const std::scoped_lock hold(lock_);
        std::swap(mail, mail_);
        // A terminal may have gone while its login was looked at.
        for (const auto& [number, answer] : mail.answers)
            if (!FindOpen(number)) terminals_.erase(number);
        hasTerminals_ = !terminals_.empty();
    }
    for (const uint64_t number : mail.expelled)
        if (Connection* const expelled = FindOpen(number)) Close(*expelled);
    for (auto& [number, answer] : mail.answers) {
        Connection* const connection = FindOpen(number);
        if (!connection) continue;
        connection->answerAt = platform::TickMillis() + answer.delayMillis;
        connection->answer = std::move(answer);
    }
}

void ServicePort::SendWaiting() {
    const uint64_t now = platform::TickMillis();
    const bool hasPushes = hasPushes_.exchange(false);
    for (const auto& [number, connection] : connections_) {
        const bool isDue = connection->answerAt <= now || (hasPushes && connection->isLoggedIn);
        if (connection->IsOpen() && isDue && !connection->HasToSend()) Send(*connection);
    }
}

void ServicePort::Send(Connection& connection) {
    while (connection.IsOpen() && (connection.HasToSend() || TakeNext(connection))) {
        const common::Bytes left = common::Bytes(connection.sending).subspan(connection.sent);
        const Result size = left.empty() ? 0 : platform::Send(connection.socket, left);
        if (size == platform::kWouldBlock) return Watch(connection, connection.isWatchedForRead, true);
        if (Failed(size)) return Close(connection, "发送数据失败,断开用户[%llu]通讯连接");
        connection.sent += size;
        connection.stalledAt = platform::TickMillis() + kStalledMillis;
        if (!connection.HasToSend() && connection.isSendingAnswer) FinishAnswer(connection);
    }
    if (connection.IsOpen()) Watch(connection, connection.isWatchedForRead, false);
}

// An answer goes before pushes. False when nothing waits.
bool ServicePort::TakeNext(Connection& connection) {
    connection.sending.clear();
    connection.sent = 0;
    connection.stalledAt = platform::TickMillis() + kStalledMillis;
    if (connection.answerAt <= platform::TickMillis()) {
        connection.answerAt = kNever;
        if (!connection.answer.makeLater) {
            if (!connection.isLoggedIn) NoteLogin(connection);
            connection.sending = std::move(connection.answer.frames);
            connection.isSendingAnswer = true;
            return true;
        }
        Queue({connection.number, std::move(connection.answer.makeLater)});
    }
    if (!connection.isLoggedIn) return false;
    const std::scoped_lock hold(lock_);
    const auto terminal = terminals_.find(connection.number);
    return terminal != terminals_.end() && terminal->second.pushes.Take(connection.sending);
}

void ServicePort::NoteLogin(Connection& connection) {
    {
        const std::scoped_lock hold(lock_);
        connection.isLoggedIn = terminals_.contains(connection.number);
    }
    if (!connection.isLoggedIn) return;
    ForgetStranger(connection);
    // Strangers aren't worth the time.
    platform::SetNoDelay(connection.socket);
    platform::KeepAlive(connection.socket, kSilentSeconds);
}

void ServicePort::FinishAnswer(Connection& connection) {
    connection.isSendingAnswer = false;
    connection.isAnswering = false;
    if (connection.answer.closesBehind) return Close(connection);
    TakeRequest(connection);
}

void ServicePort::Watch(Connection& connection, bool read, bool write) {
    if (connection.isWatchedForRead == read && connection.isWatchedForWrite == write) return;
    connection.isWatchedForRead = read;
    connection.isWatchedForWrite = write;
    ready_.Change(connection.socket, connection.number, read, write);
}

void ServicePort::CloseOverdue() {
    const uint64_t now = platform::TickMillis();
    for (const auto& [number, connection] : connections_) {
        if (!connection->IsOpen() || connection->ClosesAt() > now) continue;
        Close(*connection, connection->HasToSend() ? "发送数据失败,断开用户[%llu]通讯连接"
                                                   : "用户[%llu]没有登录，中断连接");
    }
}

void ServicePort::Close(Connection& connection, const char* reasonFormat) {
    if (!connection.IsOpen()) return;
    if (reasonFormat && TraceLogEnabled)
        LogConnection(connection.isLoggedIn, kLogEvent,
                      common::Format(reasonFormat, static_cast<unsigned long long>(connection.number)));
    ready_.Remove(connection.socket);
    platform::CloseSocket(connection.socket);
    connection.socket = platform::kNoSocket;
    --connectionCount_;
    if (!connection.isLoggedIn) ForgetStranger(connection);
    const std::scoped_lock hold(lock_);
    terminals_.erase(connection.number);
    hasTerminals_ = !terminals_.empty();
}

void ServicePort::DeleteClosed() {
    std::erase_if(connections_, [](const auto& entry) { return !entry.second->IsOpen(); });
}

template <class Matches>
bool ServicePort::Expel(Matches matches) {
    const size_t expelled = std::erase_if(terminals_, [&](const auto& entry) {
        if (!matches(entry.second.login)) return false;
        mail_.expelled.push_back(entry.first);
        return true;
    });
    hasTerminals_ = !terminals_.empty();
    return expelled > 0;
}

bool ServicePort::ExpelAddress(const std::string& address) {
    const std::scoped_lock hold(lock_);
    const bool hasExpelled = Expel([&](const TerminalLogin& login) { return login.address == address; });
    if (hasExpelled) Wake();
    return hasExpelled;
}

ServicePort::LoginResult ServicePort::LogIn(uint64_t connection, const TerminalLogin& login) {
    {
        const std::scoped_lock hold(lock_);
        if (Expel([&](const TerminalLogin& other) { return common::EqualNoCase(other.name, login.name); })) {
            Wake();
            return LoginResult::kLoggedInTwice;
        }
        if (static_cast<int>(terminals_.size()) < limits_.terminals || terminals_.contains(connection)) {
            terminals_[connection].login = login;
            hasTerminals_ = true;
            return LoginResult::kDone;
        }
    }
    WriteLogLimited(kLogWarning, kPortFullCode, limits_.fullText);
    return LoginResult::kFull;
}

void ServicePort::Push(int market, common::Bytes frame) {
    bool hadRoom = true;
    {
        const std::scoped_lock hold(lock_);
        for (auto& [number, terminal] : terminals_)
            if (terminal.login.rights & common::RightsFor(market)) hadRoom &= terminal.pushes.Add(frame);
    }
    hasPushes_ = true;
    if (!hadRoom) WriteLogLimited(kLogError, kOverflowCode, "通讯单元[0]发送队列溢出");
    Wake();
}

}  // namespace transcoder
