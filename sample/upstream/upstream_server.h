// The other end of the transcoder's upstream clients: checks their logins, answers with the tables of its
// markets, and passes on the day. A client logs in on one port, and registers on the other with the block
// that it got there. What has changed meanwhile it gets then.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "common/lzw.h"
#include "sample/relay/frame_server.h"
#include "sample/relay/relay_access.h"
#include "sample/upstream/upstream_access.h"
#include "sample/upstream/upstream_market.h"

namespace sample {

class UpstreamServer final : public FrameServer {
public:
    // The login's key isn't used.
    explicit UpstreamServer(RelayAccess access) : access_(std::move(access)) {}
    ~UpstreamServer() { Stop(); }

    // Before the start.
    void Add(UpstreamMarket market) { markets_.emplace(market.GetNumber(), std::move(market)); }
    // The ports, which the system chooses. Failures are thrown.
    UpstreamPorts Start();

    // The markets' quotes are the day's then, and its clients know them.
    void Follow(const MadeDay& day, int second);
    // To all who have registered for the market.
    void Push(uint8_t market, const UpstreamPush& push);
    // For tests; not while another thread follows a day.
    const UpstreamMarket& GetMarket(uint8_t number) const { return markets_.at(number); }
    // Links whose end it hasn't heard of yet count too, and may take a fault.
    size_t CountLinks();

private:
    struct Client {
        bool isLoggedIn = false;
        bool isSilent = false;
        // The market whose pushes the link gets.
        const UpstreamMarket* market = nullptr;
    };

    void Take(const Message& message, common::Bytes body) override;
    void Answer(const Message& message, common::Bytes body, Client& client);
    void LogIn(const Message& message, common::Bytes body, Client& client);
    void Register(const Message& message, common::Bytes body, Client& client);
    void AnswerMarketInfo(const Message& message);
    void AnswerTable(const Message& message, common::Bytes body);

    void Refuse(const Message& message, int16_t status);
    void Reply(const Message& message, std::span<const MessageData> frames);
    void PushTo(uint32_t link, Client& client, const UpstreamPush& push);
    void SendPush(uint32_t link, const UpstreamPush& push);
    void Send(uint32_t link, const common::UpstreamReplyHead& head, common::Bytes data);

    const RelayAccess access_;
    std::map<uint8_t, UpstreamMarket> markets_;
    UpstreamPorts ports_;
    std::map<uint32_t, Client> clients_;
    // Given to clients that have logged in.
    std::set<std::string> blocks_;
    const std::unique_ptr<common::MLZW8K> codec_ = std::make_unique<common::MLZW8K>();
    uint16_t pushSequence_ = common::kFirstUpstreamPush;
};

}  // namespace sample
