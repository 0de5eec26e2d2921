// The session of text fields in which the gateway's messages travel packed in FAST.
#pragma once

#include "common/wire/step_messages.h"
#include "sample/gateway/fast_encoder.h"
#include "sample/gateway/gateway_session.h"

namespace sample {

class StepSession final : public GatewaySession {
public:
    static constexpr uint8_t kFirstByte = '8';

    explicit StepSession(const GatewayAccess& access) : GatewaySession(access) {}

    // Several snapshots of a channel share a message.
    void Tell(common::Bytes messages, GatewayBytes& output) override;

private:
    std::optional<Request> Take(common::Bytes& input) const override;
    // A logon, its refusal or a heartbeat.
    common::StepMessageWriter MakeOfSession(const common::GatewayMessageView& message);
    common::StepMessageWriter Begin(std::string_view type);
    static void Put(const common::StepMessageWriter& message, GatewayBytes& output);
    void PutPacked(std::string_view type, uint32_t templateNumber, const std::vector<FastMessage>& packed,
                   GatewayBytes& output);

    FastEncoder encoder_{GATEWAY_TEMPLATES};
    size_t sequence_ = 0;
};

}  // namespace sample
