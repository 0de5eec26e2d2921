// A port that terminals connect to, and all their connections. One thread serves the sockets, others answer
// the requests; nobody polls.
//
// A connection is served one request at a time: the next one is read when the answer has left. One that takes
// no byte of what waits for it is closed. Connections have numbers, which are never used again.
//
// Strangers, who have not been told yet that they are logged in, have as many places as terminals, beside
// theirs. They must log in soon. When a new one finds no place, the address with most strangers loses its
// oldest one: who tries passwords pushes out his own connections. Whether a password was right plays no part.
#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "common/wire/frames.h"
#include "platform/ready_set.h"
#include "platform/threads.h"
#include "transcoder/net/service/push_queue.h"

namespace transcoder {

struct TerminalLogin {
    std::string name;
    std::string address;
    // The markets whose lists accept the user.
    int rights = 0;
};

struct TerminalRequest {
    uint64_t connection = 0;
    std::string address;
    bool isLoggedIn = false;
    int rights = 0;
    common::ShortFrame head;
    std::vector<uint8_t> body;
};

struct TerminalAnswer {
    std::vector<uint8_t> frames{};
    bool closesBehind = false;
    // Makes the answer, in place of this one, after so much real time. Never called when the connection has
    // ended by then.
    std::function<TerminalAnswer()> makeLater{};
    int delayMillis = 0;
};

class ServicePort {
public:
    // Called by several threads at a time, as is what makes an answer later.
    using AnswerRequest = std::function<TerminalAnswer(TerminalRequest&)>;

    static constexpr int kLoginMillis = 10'000;
    static constexpr int kStalledMillis = 3'000;
    static constexpr int kSilentSeconds = 110;

    struct Limits {
        int terminals = 1;
        int answerThreads = 1;
        // Logged when a login finds no place.
        std::string fullText{};
    };
    enum class LoginResult { kDone, kLoggedInTwice, kFull };

    explicit ServicePort(AnswerRequest answer);
    ~ServicePort();
    ServicePort(const ServicePort&) = delete;
    ServicePort& operator=(const ServicePort&) = delete;

    // How far opening the port has come when it fails.
    enum class Step { kSocket, kNonBlocking, kBind, kListen, kDone };
    Step Listen(uint16_t port);
    // Why the last one failed.
    common::Result ListenFailure() const { return listenFailure_; }
    // After Listen. False when there is no thread to be had; the port is closed then.
    bool Start(const Limits& limits);
    // Closes the port and all connections.
    void Stop();

    // All below is for any thread.
    int GetConnectionCount() const { return connectionCount_; }

    // Closes the connections that were logged in from this address. False when there were none.
    bool ExpelAddress(const std::string& address);
    // For the answer to a login. When the user was logged in already, that connection is closed and its place
    // free, and this one isn't logged in.
    LoginResult LogIn(uint64_t connection, const TerminalLogin& login);

    // To every connection that may have the market's data.
    void Push(int market, common::Bytes frame);
    bool HasListeners() const { return hasTerminals_; }

private:
    struct Connection;
    struct Terminal {
        TerminalLogin login;
        PushQueue pushes;
    };
    struct Work {
        uint64_t connection;
        std::function<TerminalAnswer()> makeAnswer;
    };
    struct Mail {
        std::vector<std::pair<uint64_t, TerminalAnswer>> answers;
        std::vector<uint64_t> expelled;
    };

    void Serve();
    int MillisToWait() const;
    void AcceptSome();
    void MakeRoom();
    Connection* FindOpen(uint64_t number) const;
    void Handle(Connection& connection, const platform::ReadySocket& ready);
    void Receive(Connection& connection);
    void TakeRequest(Connection& connection);
    void TakeMail();
    void SendWaiting();
    void Send(Connection& connection);
    bool TakeNext(Connection& connection);
    void NoteLogin(Connection& connection);
    void ForgetStranger(const Connection& connection);
    void FinishAnswer(Connection& connection);
    void Watch(Connection& connection, bool read, bool write);
    void CloseOverdue();
    void Close(Connection& connection, const char* reasonFormat = nullptr);
    void DeleteClosed();

    template <class Matches>
    bool Expel(Matches matches);
    void Queue(Work work);
    void AnswerRequests();
    void Wake();

    const AnswerRequest answer_;
    Limits limits_;
    platform::SocketHandle listener_ = platform::kNoSocket;
    common::Result listenFailure_ = common::kSuccess;
    // Stays open once it is: somebody may still push while the port stops.
    platform::ReadySet ready_;
    bool isSetOpen_ = false;

    // For the port's thread alone. By number, so the oldest comes first.
    std::map<uint64_t, std::unique_ptr<Connection>> connections_;
    uint64_t lastNumber_ = 0;
    // Numbers by address.
    std::map<std::string, std::set<uint64_t>> strangers_;
    int strangerCount_ = 0;
    std::atomic<int> connectionCount_ = 0;

    // Never held during a call of the system.
    std::mutex lock_;
    Mail mail_;
    // The connections that are logged in.
    std::map<uint64_t, Terminal> terminals_;
    std::atomic<bool> hasTerminals_ = false;
    std::atomic<bool> hasPushes_ = false;
    std::atomic<bool> isWoken_ = false;

    std::mutex requestsLock_;
    std::deque<Work> requests_;
    platform::Semaphore requestCount_{0, INT32_MAX};

    platform::Thread thread_;
    std::vector<std::unique_ptr<platform::Thread>> answerThreads_;
};

}  // namespace transcoder
