// What one client and the gateway say to each other, in the protocol that the client begins to speak.
#pragma once

#include <memory>
#include <optional>

#include "common/wire/gateway_messages.h"
#include "sample/gateway/snapshots.h"

namespace sample {

struct GatewayAccess {
    std::string sender;
    std::string target;
    std::string password;
    std::string version;
    bool operator==(const GatewayAccess&) const = default;
};

class GatewaySession {
public:
    // By the first byte that came. The access must outlive it.
    static std::unique_ptr<GatewaySession> Begin(uint8_t first, const GatewayAccess& access);
    virtual ~GatewaySession() = default;

    // Takes the whole messages from the front of the input. False for a client that has to go, and is told
    // why.
    bool Answer(common::Bytes& input, GatewayBytes& output);
    bool IsLoggedOn() const { return isLoggedOn_; }
    // In which the client wants to send something, as its logon told; 0 before.
    uint32_t GetHeartbeatSeconds() const { return heartbeatSeconds_; }

    // Appends what messages of the binary protocol tell.
    virtual void Tell(common::Bytes messages, GatewayBytes& output) = 0;

protected:
    explicit GatewaySession(const GatewayAccess& access) : access_(access) {}

    struct Request {
        // As in the binary protocol.
        uint32_t type = 0;
        // Of a logon.
        GatewayAccess access{};
        uint32_t heartbeatSeconds = 0;
    };
    // Nothing while there is no whole one.
    virtual std::optional<Request> Take(common::Bytes& input) const = 0;

    const GatewayAccess& access_;

private:
    bool isLoggedOn_ = false;
    uint32_t heartbeatSeconds_ = 0;
};

}  // namespace sample
