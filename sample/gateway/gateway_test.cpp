#include "sample/gateway/gateway.h"

#include <gtest/gtest.h>

#include <array>

#include "common/wire/step_messages.h"

namespace sample {
namespace {

constexpr char kPassword[] = "right";

GatewayBytes BytesIn(const std::string& text) { return {text.begin(), text.end()}; }

GatewayBytes BinaryLogon(std::string_view password) {
    common::GatewayLogon logon{};
    common::SetBlankFilled(logon.sender, "OFFICE");
    common::SetBlankFilled(logon.target, "GATEWAY");
    logon.heartbeatSeconds = 60;
    common::SetBlankFilled(logon.password, password);
    common::SetBlankFilled(logon.version, "1.00");
    common::BinaryMessageWriter message(common::kGatewayLogon);
    message.Put(logon);
    return message.Finish();
}

common::StepMessageWriter BeginStep(std::string_view type) {
    common::StepMessageWriter message(type);
    message.Put(common::kStepSender, "OFFICE");
    message.Put(common::kStepTarget, "GATEWAY");
    return message;
}

GatewayBytes StepLogon(std::string_view password) {
    common::StepMessageWriter message = BeginStep(common::kStepLogon);
    message.Put(common::kStepSequence, "1");
    message.Put(common::kStepHeartbeatSeconds, "60");
    message.Put(common::kStepUser, "OFFICE");
    message.Put(common::kStepPassword, password);
    message.Put(common::kStepVersion, "1.00");
    return BytesIn(message.Finish());
}

// A letter for what a message tells, as STEP has it.
char TakeBinary(common::Bytes& input) {
    common::GatewayMessageView message;
    if (!TakeGatewayMessage(input, message)) return 0;
    switch (message.type) {
        case common::kGatewayLogon:
            return 'A';
        case common::kGatewayLogout:
            return '5';
        case common::kGatewayHeartbeat:
            return '0';
        case common::kSecurityStatus:
            return 'f';
        case common::kGatewayAnnouncement:
            return 'B';
        default:
            return 'W';
    }
}

char TakeStep(common::Bytes& input) {
    common::StepMessageView message;
    const bool isWhole = common::TakeStepMessage(input, message) == common::StepResult::kTaken;
    return isWhole ? message.type.front() : 0;
}

struct Protocol {
    GatewayBytes (*logon)(std::string_view password);
    GatewayBytes heartbeat;
    char (*take)(common::Bytes& input);
};

class Listener {
public:
    Listener(uint16_t port, const Protocol& protocol, std::string_view password) : protocol_(protocol) {
        platform::Connect(socket_, {platform::ParseAddress("127.0.0.1"), port});
        Send(protocol.logon(password));
    }
    ~Listener() { platform::CloseSocket(socket_); }
    void Send(const GatewayBytes& message) { platform::Send(socket_, message); }

    // What so many messages tell, where several of a kind count as one; fewer when the connection ends
    // before.
    std::string Take(size_t count) {
        std::string kinds;
        while (kinds.size() < count) {
            common::Bytes rest = input_;
            if (const char kind = protocol_.take(rest)) {
                if (kind != last_) kinds += kind;
                last_ = kind;
                input_ = {rest.begin(), rest.end()};
                continue;
            }
            std::array<uint8_t, 8192> buffer;
            const platform::Result length = platform::Receive(socket_, buffer);
            if (length <= 0) break;
            input_.insert(input_.end(), buffer.begin(), buffer.begin() + length);
        }
        return kinds;
    }
    size_t BytesLeft() const { return input_.size(); }

private:
    const Protocol& protocol_;
    const platform::SocketHandle socket_ = platform::CreateSocket(platform::SocketKind::kStream);
    GatewayBytes input_;
    char last_ = 0;
};

TEST(Gateway, TellsTheStateAndThenWhatChanges) {
    const Protocol kProtocols[] = {
        {BinaryLogon, common::BinaryMessageWriter(common::kGatewayHeartbeat).Finish(), TakeBinary},
        {StepLogon, BytesIn(BeginStep(common::kStepHeartbeat).Finish()), TakeStep}};
    for (const Protocol& protocol : kProtocols) {
        // An index, a share that it holds, and a share of Shanghai's.
        const Listing listing = {{kShenzhen, Kind::kIndex, "399001", "指数", 9'000'000, 0, 0, {1}},
                                 {kShenzhen, Kind::kAShare, "000002", "股份", 10'000, 1e9},
                                 {kShanghai, Kind::kAShare, "600000", "股份", 10'000, 1e9}};
        MadeDay day(listing, 20240305);
        Gateway gateway({"OFFICE", "GATEWAY", kPassword, "1.00"});
        const uint16_t port = gateway.Start();
        const auto follow = [&](int second) {
            day.PlayUntil(second);
            gateway.Follow(day, second);
        };
        follow(kCallSecond - kStepSeconds);

        EXPECT_EQ(Listener(port, protocol, "wrong").Take(2), "5");
        Listener listener(port, protocol, kPassword);
        EXPECT_EQ(listener.Take(4), "ABfW");

        // Nothing moves at lunch but the time.
        follow(SecondOfDay(12, 0));
        EXPECT_EQ(listener.Take(2), "fW");
        follow(SecondOfDay(12, 1));
        listener.Send(protocol.heartbeat);
        EXPECT_EQ(listener.Take(2), "f0");

        gateway.CutNextMessage();
        follow(SecondOfDay(13, 1));
        listener.Take(3);
        EXPECT_GT(listener.BytesLeft(), 50u);
        EXPECT_EQ(gateway.CountLogons(), 1);
    }
}

}  // namespace
}  // namespace sample
