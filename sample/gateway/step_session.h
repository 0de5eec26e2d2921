// The session of text fields in which the gateway's messages travel packed in FAST.
#pragma once

#include "sample/gateway/fast_encoder.h"
#include "sample/gateway/gateway_session.h"

namespace sample {

class StepSession final : public GatewaySession {
public:
    static constexpr uint8_t kFirstByte = '8';

    explicit StepSession(const GatewayAccess& access) : GatewaySession(access) {}

    // Several snapshots share a message.
    void Tell(common::Bytes messages, GatewayBytes& output) override;

private:
    std::optional<Request> Take(common::Bytes& input) const override;
    void Put(char type, const std::string& fields, GatewayBytes& output);
    void PutPacked(char type, int templateNumber, const std::vector<FastMessage>& messages,
                   GatewayBytes& output);

    FastEncoder encoder_{GATEWAY_TEMPLATES};
    int sequence_ = 0;
};

}  // namespace sample
