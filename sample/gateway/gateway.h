// The exchange's data gateway: whoever logs on rightly, in the binary protocol or in a STEP session, gets the
// day's announcements and the present state of all of Shenzhen's securities, and from then on what changes.
// Who is silent for twice the time that the logon named has to go. It listens on this machine only.
#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "platform/ready_set.h"
#include "platform/threads.h"
#include "sample/gateway/gateway_session.h"

namespace sample {

class Gateway {
public:
    explicit Gateway(GatewayAccess access) : access_(std::move(access)) {}
    ~Gateway();

    // The port, which the system chooses. Failures are thrown.
    uint16_t Start();

    // Tells what has changed up to this second of the day. Another day begins anew.
    void Follow(const MadeDay& day, int second);

    // For tests: the next changes end within their last message, and with them the connections.
    void CutNextMessage();
    // How many have logged on so far.
    int CountLogons();

private:
    struct Client {
        uint64_t key;
        platform::SocketHandle socket;
        // In real time.
        uint64_t heardAt;
        bool endsBehindOutput = false;
        GatewayBytes input{};
        // From the first byte on.
        std::unique_ptr<GatewaySession> session{};
        // What the socket hasn't taken yet.
        GatewayBytes output{};
    };

    void Run();
    void Accept();
    // False when the connection is over.
    bool Serve(Client& client, const platform::ReadySocket& ready);
    bool Receive(Client& client);
    GatewayBytes GetState() const;
    bool SendOutput(Client& client);
    void CloseSilent();
    void Close(uint64_t key);

    const GatewayAccess access_;
    platform::SocketHandle listener_ = platform::kNoSocket;
    platform::ReadySet sockets_;

    // Guards all below it.
    std::mutex mutex_;
    // By their keys in the set of sockets.
    std::map<uint64_t, Client> clients_;
    uint64_t nextKey_ = 1;
    int logons_ = 0;
    bool cutsNextMessage_ = false;
    int date_ = 0;
    GatewayBytes announcements_;
    GatewayBytes time_;
    // Of each place in the listing; empty for Shanghai's.
    std::vector<GatewayBytes> snapshots_;
    platform::Thread thread_;
};

}  // namespace sample
