#include "sample/gateway/gateway.h"

#include <gtest/gtest.h>

#include <array>

namespace sample {
namespace {

constexpr char kPassword[] = "right";

GatewayBytes LogonWith(std::string_view password) {
    common::GatewayLogon logon{};
    common::SetBlankFilled(logon.sender, "OFFICE");
    common::SetBlankFilled(logon.target, "GATEWAY");
    common::SetBlankFilled(logon.password, password);
    common::SetBlankFilled(logon.version, "1.00");
    common::BinaryMessageWriter message(common::kGatewayLogon);
    message.Put(logon);
    return message.Finish();
}

class Listener {
public:
    Listener(uint16_t port, std::string_view password) {
        platform::Connect(socket_, {platform::ParseAddress("127.0.0.1"), port});
        Send(LogonWith(password));
    }
    ~Listener() { platform::CloseSocket(socket_); }
    void Send(const GatewayBytes& message) { platform::Send(socket_, message); }

    // The types of the next messages, and their bytes; fewer when the connection ends before.
    std::vector<uint32_t> Take(size_t count) {
        std::vector<uint32_t> types;
        while (types.size() < count) {
            common::Bytes rest = input_;
            common::GatewayMessageView message;
            if (TakeGatewayMessage(rest, message)) {
                types.push_back(message.type);
                input_ = {rest.begin(), rest.end()};
                continue;
            }
            std::array<uint8_t, 8192> buffer;
            const platform::Result length = platform::Receive(socket_, buffer);
            if (length <= 0) break;
            input_.insert(input_.end(), buffer.begin(), buffer.begin() + length);
        }
        return types;
    }
    size_t BytesLeft() const { return input_.size(); }

private:
    const platform::SocketHandle socket_ = platform::CreateSocket(platform::SocketKind::kStream);
    GatewayBytes input_;
};

TEST(Gateway, TellsTheStateAndThenWhatChanges) {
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

    EXPECT_EQ(Listener(port, "wrong").Take(1).size(), 0u);
    Listener listener(port, kPassword);
    const std::vector<uint32_t> all = {common::kSecurityStatus, common::kIndexSnapshot,
                                       common::kStockSnapshot};
    EXPECT_EQ(listener.Take(3), all);

    // Nothing moves at lunch but the time.
    follow(SecondOfDay(12, 0));
    EXPECT_EQ(listener.Take(3), all);
    follow(SecondOfDay(12, 1));
    listener.Send(common::BinaryMessageWriter(common::kGatewayHeartbeat).Finish());
    EXPECT_EQ(listener.Take(2), (std::vector<uint32_t>{common::kSecurityStatus, common::kGatewayHeartbeat}));

    gateway.CutNextMessage();
    follow(SecondOfDay(13, 1));
    EXPECT_EQ(listener.Take(2), (std::vector<uint32_t>{common::kSecurityStatus}));
    EXPECT_GT(listener.BytesLeft(), sizeof(common::GatewayHead));
    EXPECT_EQ(gateway.CountLogons(), 1);
}

}  // namespace
}  // namespace sample
