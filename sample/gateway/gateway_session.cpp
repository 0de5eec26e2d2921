#include "sample/gateway/gateway_session.h"

#include "sample/gateway/step_session.h"

namespace sample {

using common::Bytes;

namespace {

class BinarySession final : public GatewaySession {
public:
    explicit BinarySession(const GatewayAccess& access) : GatewaySession(access) {}

    void Tell(Bytes messages, GatewayBytes& output) override {
        output.insert(output.end(), messages.begin(), messages.end());
    }

private:
    std::optional<Request> Take(Bytes& input) const override {
        common::GatewayMessageView message;
        if (!common::TakeGatewayMessage(input, message)) return {};
        if (message.type != common::kGatewayLogon) return Request{message.type};
        const auto logon = common::ByteReader(message.body).Read<common::GatewayLogon>();
        return Request{message.type,
                       {common::BlankFilledText(logon.sender), common::BlankFilledText(logon.target),
                        common::BlankFilledText(logon.password), common::BlankFilledText(logon.version)}};
    }
};

}  // namespace

std::unique_ptr<GatewaySession> GatewaySession::Begin(uint8_t first, const GatewayAccess& access) {
    if (first == StepSession::kFirstByte) return std::make_unique<StepSession>(access);
    return std::make_unique<BinarySession>(access);
}

bool GatewaySession::Answer(Bytes& input, GatewayBytes& output) {
    while (const std::optional<Request> request = Take(input)) {
        const bool isRight = isLoggedOn_
                                 ? request->type == common::kGatewayHeartbeat
                                 : request->type == common::kGatewayLogon && request->access == access_;
        if (!isRight) return false;
        isLoggedOn_ = true;
        Tell(common::BinaryMessageWriter(request->type).Finish(), output);
    }
    return true;
}

}  // namespace sample
