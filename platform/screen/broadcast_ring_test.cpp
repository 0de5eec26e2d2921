#include "platform/screen/broadcast_ring.h"

#include <gtest/gtest.h>

#include "platform/screen/deadline.h"

namespace platform {
namespace {

common::BroadcastBlock Numbered(uint32_t number) {
    common::BroadcastBlock block{};
    const common::MutableBytes bytes = common::MutableRecordBytes(block);
    std::memcpy(bytes.last(sizeof(number)).data(), &number, sizeof(number));
    return block;
}

// The number of the next block.
std::optional<uint32_t> TakeNumber(BroadcastRing& ring, int millis = 0) {
    common::BroadcastBlock block;
    for (const Deadline end(millis); !ring.Take(block); Yield())
        if (end.HasCome()) return std::nullopt;
    return common::ByteReader(common::RecordBytes(block).last(4)).Read<uint32_t>();
}

TEST(BroadcastRing, LosesWhatComesWhileItIsFull) {
    BroadcastRing ring;
    for (uint32_t i = 0; i < BroadcastRing::kCapacity; ++i) ASSERT_TRUE(ring.Put(Numbered(i)));
    EXPECT_FALSE(ring.Put(Numbered(0)));
    EXPECT_EQ(TakeNumber(ring), 0u);
    EXPECT_TRUE(ring.Put(Numbered(BroadcastRing::kCapacity)));
    for (uint32_t i = 1; i <= BroadcastRing::kCapacity; ++i) ASSERT_EQ(TakeNumber(ring), i);
    EXPECT_EQ(TakeNumber(ring), std::nullopt);
}

TEST(BroadcastRing, KeepsTheOrderBetweenTwoThreads) {
    constexpr uint32_t kBlocks = 5 * BroadcastRing::kCapacity;
    BroadcastRing ring;
    Thread sender;
    sender.Start("sender", [&] {
        for (uint32_t i = 0; i < kBlocks && !StopRequested();) i += ring.Put(Numbered(i));
    });
    for (uint32_t i = 0; i < kBlocks; ++i) ASSERT_EQ(TakeNumber(ring, 10000), i);
}

TEST(BroadcastRing, TakesOnlyDatagramsOfOneBlockAndStopsAtOnce) {
    const SocketHandle socket = CreateSocket(SocketKind::kDatagram);
    SocketAddress address{ParseAddress("127.0.0.1"), 0};
    ASSERT_EQ(Bind(socket, address, false), kSuccess);
    GetLocalAddress(socket, address);
    std::optional<BroadcastRing> ring(std::in_place);
    EXPECT_TRUE(Failed(ring->Start(address.port)));
    CloseSocket(socket);
    ASSERT_FALSE(Failed(ring->Start(address.port)));

    const SocketHandle sender = CreateSocket(SocketKind::kDatagram);
    for (const size_t size : {0, 511, 513, 1024}) SendTo(sender, std::vector<uint8_t>(size), address);
    for (const uint32_t number : {7, 8}) SendTo(sender, common::RecordBytes(Numbered(number)), address);
    CloseSocket(sender);
    EXPECT_EQ(TakeNumber(*ring, 10000), 7u);
    EXPECT_EQ(TakeNumber(*ring, 10000), 8u);

    const Deadline soon(1000);
    ring.reset();
    EXPECT_FALSE(soon.HasCome());
}

}  // namespace
}  // namespace platform
