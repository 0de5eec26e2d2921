#include "common/wire/gateway_messages.h"

#include <gtest/gtest.h>

#include "common/text.h"

namespace common {
namespace {

TEST(GatewayMessages, EndWithTheirChecksum) {
    BinaryMessageWriter heartbeat(kGatewayHeartbeat);
    EXPECT_EQ(ToHex(heartbeat.Finish()), "000000030000000000000003");
}

TEST(GatewayMessages, AreFoundBetweenGarbageAndDamage) {
    BinaryMessageWriter writer(kGatewayLogon);
    GatewayLogon logon{};
    SetBlankFilled(logon.sender, "ABC");
    logon.heartbeatSeconds = 0x01020304;
    writer.Put(logon);
    const std::vector<uint8_t> whole = writer.Finish();
    ASSERT_EQ(whole.size(), 104);

    std::vector<uint8_t> stream = {0xFF, 0xFF, 0xFF};
    std::vector<uint8_t> damaged = whole;
    ++damaged[50];
    for (const auto& part : {damaged, whole, whole}) stream.insert(stream.end(), part.begin(), part.end());
    stream.pop_back();

    Bytes input = stream;
    GatewayMessageView message;
    ASSERT_TRUE(TakeGatewayMessage(input, message));
    EXPECT_EQ(message.type, kGatewayLogon);
    const auto read = ByteReader(message.body).Read<GatewayLogon>();
    EXPECT_EQ(std::string(read.sender, 5), "ABC  ");
    EXPECT_EQ(read.heartbeatSeconds, 0x01020304U);
    // The last one isn't whole.
    EXPECT_FALSE(TakeGatewayMessage(input, message));
    EXPECT_EQ(input.size(), whole.size() - 1);
}

}  // namespace
}  // namespace common
