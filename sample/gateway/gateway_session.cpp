/*
 * Leads the talk with one client, whatever its protocol. Begin chooses the session by the first
 * byte; Answer then gets each whole message through Take, checks it, and replies through Tell,
 * which accepts binary messages and puts them into the client's form. So the rules of the logon
 * are in Answer alone, and a protocol only has to supply Take and Tell.
 */
#include "sample/gateway/gateway_session.h"

#include <utility>

#include "common/text.h"
#include "sample/gateway/step_session.h"

namespace sample {

using common::Bytes;

namespace {

class BinarySession final : public GatewaySession {
public:
    explicit BinarySession(const GatewayAccess& access) : GatewaySession(access) {}

    void Tell(Bytes messages, GatewayBytes& output) override {
        // The messages are in this client's protocol already and go out unchanged.
        output.insert(output.end(), messages.begin(), messages.end());
    }

private:
    std::optional<Request> Take(Bytes& input) const override {
        common::GatewayMessageView message;
        if (!common::TakeGatewayMessage(input, message)) return {};
        // Answer needs nothing but the type of other messages, so their bodies aren't read.
        if (message.type != common::kGatewayLogon) return Request{message.type};
        const auto logon = common::ByteReader(message.body).Read<common::GatewayLogon>();
        return Request{message.type,
                       {common::BlankFilledText(logon.sender), common::BlankFilledText(logon.target),
                        common::BlankFilledText(logon.password), common::BlankFilledText(logon.version)},
                       logon.heartbeatSeconds};
    }
};

GatewayBytes MakeRefusal() {
    constexpr int32_t kWrongPassword = 5;
    common::GatewayLogout refusal{};
    refusal.status = kWrongPassword;
    common::SetBlankFilled(refusal.text, common::ToUtf8("用户名或密码错误"));
    common::BinaryMessageWriter message(common::kGatewayLogout);
    message.Put(refusal);
    return message.Finish();
}

}  // namespace

std::unique_ptr<GatewaySession> GatewaySession::Begin(uint8_t first, const GatewayAccess& access) {
    if (first == StepSession::kFirstByte) return std::make_unique<StepSession>(access);
    return std::make_unique<BinarySession>(access);
}

bool GatewaySession::Answer(Bytes& input, GatewayBytes& output) {
    while (const std::optional<Request> request = Take(input)) {
        // Before the logon only a logon with exactly the expected access is right, and after it
        // only a heartbeat. A second logon therefore ends the session too.
        const bool isRight = isLoggedOn_
                                 ? request->type == common::kGatewayHeartbeat
                                 : request->type == common::kGatewayLogon && request->access == access_;
        if (!isRight) {
            Tell(MakeRefusal(), output);
            return false;
        }
        // Only the message that logs on sets the seconds; heartbeats leave them as they are.
        if (!std::exchange(isLoggedOn_, true)) heartbeatSeconds_ = request->heartbeatSeconds;
        // The reply has the type of the request and no body: a logon is answered with a logon, a
        // heartbeat with a heartbeat.
        Tell(common::BinaryMessageWriter(request->type).Finish(), output);
    }
    return true;
}

}  // namespace sample
