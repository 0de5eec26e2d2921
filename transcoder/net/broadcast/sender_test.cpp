#include "transcoder/net/broadcast/sender.h"

#include <gmock/gmock.h>

#include <thread>

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/net/broadcast/test_network.h"

namespace transcoder {
namespace {

using common::BroadcastBlock;
using common::LanBroadcastRecord;
using testing::ElementsAre;

constexpr common::ScrambleKey kKey = {1, 2, 3, 4, 5, 6, 7, 8};

template <class Value>
Value At(const LanBroadcastRecord& record, size_t offset) {
    return common::ByteReader(common::RecordBytes(record).subspan(offset)).Read<Value>();
}

std::vector<int> TypesOf(const BroadcastBlock& block) {
    return {block[0].type, block[1].type, block[2].type, block[3].type};
}

class SenderTest : public testing::Test {
protected:
    LanSender& Start(BroadcastSettings settings = {}) {
        settings.BroadcastKey = kKey;
        station_.emplace(settings);
        station_->sender.SetBroadcastCaster(network_.OpenCaster(port_.Number()));
        return station_->sender;
    }

    // As a receiver with the same clock reads it.
    BroadcastBlock Receive() {
        const std::string datagram = port_.Receive();
        EXPECT_EQ(datagram.size(), 512u);
        auto block = common::ByteReader(common::BytesOf(datagram)).Read<BroadcastBlock>();
        const common::LanScrambler scrambler(kKey, platform::WallTime());
        for (LanBroadcastRecord& record : block) EXPECT_TRUE(scrambler.DescrambleRecord(record));
        return block;
    }

    int Sent() const { return station_->state.g_TrafficStats.packetsSent; }

    const TestNetwork network_;
    platform::ManualClock clock_{{2024, 3, 5, 9, 31, 7}};
    TestPort port_;
    std::optional<TestStation> station_;
};

TEST_F(SenderTest, FourStampedRecordsMakeADatagram) {
    Start();
    for (uint32_t i = 0; i < 9; ++i) EXPECT_EQ(station_->SendQuote(100 + i), i % 4 == 3) << i;
    EXPECT_EQ(Sent(), 2);
    EXPECT_EQ(station_->state.g_TrafficStats.packetErrors, 0);

    uint32_t sequence = 0;
    for (const BroadcastBlock& block : {Receive(), Receive()}) {
        for (const LanBroadcastRecord& record : block) {
            EXPECT_EQ(At<uint32_t>(record, 0), sequence);
            EXPECT_EQ(At<uint16_t>(record, 4), 31 * 60 + 7);
            EXPECT_EQ(At<uint32_t>(record, 7), 100 + sequence++);
        }
    }
}

TEST_F(SenderTest, ARecordThatHadToWaitLeavesNoGapInTheNumbers) {
    LanSender& sender = Start();
    LanBroadcastRecord late{};
    sender.BroadcastStamp(late, 18);
    for (int i = 0; i < 3; ++i) station_->SendQuote();
    EXPECT_TRUE(sender.BroadcastRecord(late));
    const BroadcastBlock block = Receive();
    for (uint32_t i = 0; i < block.size(); ++i) EXPECT_EQ(At<uint32_t>(block[i], 0), i);
}

TEST_F(SenderTest, StatusThatCompletesABlockNeedsNoFiller) {
    LanSender& sender = Start();
    for (int i = 0; i < 3; ++i) station_->SendQuote();
    EXPECT_TRUE(sender.BroadcastStatus());
    EXPECT_TRUE(sender.BroadcastFlush());
    EXPECT_EQ(Sent(), 1);
    EXPECT_THAT(TypesOf(Receive()), ElementsAre(17, 17, 17, 242));
}

TEST_F(SenderTest, ControlAndNoticeLeaveAtOnceWithFillers) {
    LanSender& sender = Start();
    common::LanControl control{};
    control.notice = common::kLanShenzhenNews;
    EXPECT_TRUE(sender.BroadcastControl(control));
    const BroadcastBlock block = Receive();
    EXPECT_THAT(TypesOf(block), ElementsAre(241, 242, 242, 242));
    EXPECT_EQ(At<uint8_t>(block[0], 46), 0x22);
    for (uint32_t i = 1; i < 4; ++i) {
        EXPECT_EQ(At<uint32_t>(block[i], 0), i);
        EXPECT_EQ(At<uint16_t>(block[i], 23), 4098);
    }

    EXPECT_TRUE(sender.BroadcastCodeNotice({1, {'0', '0', '0', '0', '0', '2'}, {'S', 'T', 'O', 'P'}}));
    EXPECT_EQ(common::RecordText(Receive()[0]).substr(6, 121),
              std::string("\xF8\x01") + "000002STOP" + std::string(109, '\0'));
}

TEST_F(SenderTest, StatusRecordByteForByte) {
    LanSender& sender = Start({.CustomerNumber = 0x11223344, .RunStamp = 0x55667788});
    station_->state.tradingClock = common::SecondsOf({2024, 3, 4, 8, 45, 59});
    for (int market = 0; market < 3; ++market) station_->state.g_nSourceLevel[market] = 3 - market;
    sender.SetMarketFlag(kShanghai, MarketFlag::kInSession);
    sender.SetMarketFlag(kShenzhen, MarketFlag::kClosing);
    sender.SetMarketFlag(kHongKong, MarketFlag::kOpening);
    EXPECT_TRUE(sender.BroadcastStatus());

    const struct {
        size_t offset, width;
        uint32_t value;
    } fields[] = {
        {7, 4, 20240304},   {11, 2, 845},      {15, 4, 0x11223344}, {19, 4, 0x55667788}, {23, 2, 4097},
        {25, 2, 59},        {27, 3, 0x010203}, {35, 4, 20240301},   {39, 4, 20240302},   {43, 4, 20240303},
        {47, 4, 93001},     {51, 4, 93002},    {55, 4, 93003},      {83, 4, 20240311},   {87, 4, 20240312},
        {91, 4, 20240313},  {95, 2, 571},      {97, 2, 572},        {99, 2, 573},        {101, 2, 3},
        {103, 3, 0x010402},
    };
    uint8_t expected[120] = {};
    for (const auto& field : fields) std::memcpy(&expected[field.offset - 7], &field.value, field.width);
    EXPECT_EQ(common::ToHex(Receive()[0].body), common::ToHex(expected));
}

TEST_F(SenderTest, StatusOfASpareWithoutHongKong) {
    LanSender& sender = Start({.MDXMODE = WorkMode::kFollower, .marketCount = 2});
    station_->state.g_bBroadcastOn = true;
    sender.BroadcastStatus();
    const LanBroadcastRecord status = Receive()[0];
    EXPECT_EQ(At<uint16_t>(status, 23), 4098);
    EXPECT_EQ(At<uint32_t>(status, 87), 20240312u);
    EXPECT_EQ(At<uint32_t>(status, 91), 0u);
    EXPECT_EQ(At<uint16_t>(status, 101), 2);
}

TEST_F(SenderTest, WhileSendingIsOffOnlyAFlushSends) {
    LanSender& sender = Start();
    station_->SendQuote();
    station_->state.g_bBroadcastOn = false;
    for (int i = 0; i < 4; ++i) EXPECT_FALSE(station_->SendQuote());
    EXPECT_FALSE(sender.BroadcastStatus());
    EXPECT_FALSE(sender.BroadcastControl({}));
    EXPECT_FALSE(sender.BroadcastCodeNotice({}));
    EXPECT_EQ(Sent(), 0);

    EXPECT_TRUE(sender.BroadcastFlush());
    EXPECT_THAT(TypesOf(Receive()), ElementsAre(17, 242, 242, 242));
}

TEST_F(SenderTest, HotStandbyIsSilentTheMomentItsTakeOverIsTurnedDown) {
    LanSender& sender = Start({.MDXMODE = WorkMode::kHotStandby});
    station_->state.g_bBroadcastOn = true;
    for (const int state : {kStandbyTakeOver, kStandbyListening, kStandbyRunning}) {
        station_->state.g_nStandbyState = state;
        EXPECT_EQ(sender.BroadcastStatus(), state != kStandbyListening) << state;
    }
    EXPECT_EQ(Sent(), 2);
}

TEST_F(SenderTest, NothingIsQueuedWithoutASocketAndAClosedOneCountsAsFailing) {
    LanSender& sender = station_.emplace().sender;
    EXPECT_FALSE(station_->SendQuote());
    EXPECT_FALSE(sender.BroadcastStatus());
    EXPECT_FALSE(sender.BroadcastFlush());

    sender.SetBroadcastCaster(std::make_unique<CUdpCaster>());
    for (int i = 0; i < 7; ++i) EXPECT_FALSE(station_->SendQuote());
    EXPECT_EQ(Sent(), 1);
    EXPECT_EQ(station_->state.g_TrafficStats.packetErrors, 1);
}

TEST_F(SenderTest, ScramblingChangesAtMidnightAlsoForRecordsThatWait) {
    clock_.SetTime({2024, 3, 10, 23, 59, 59});
    LanSender& sender = Start();
    // Into a Monday that uses the key, and out of it.
    for (const int day : {11, 12}) {
        station_->SendQuote(0x12345678);
        clock_.SetTime({2024, 3, day});
        sender.BroadcastFlush();
        EXPECT_EQ(At<uint32_t>(Receive()[0], 7), 0x12345678u);
    }
}

TEST_F(SenderTest, ThreadsLoseNoRecordAndKeepTheirOrder) {
    constexpr uint32_t kThreads = 4, kEach = 100;
    Start();
    std::vector<std::jthread> threads;
    for (uint32_t thread = 0; thread < kThreads; ++thread) {
        threads.emplace_back([this, thread] {
            for (uint32_t i = 0; i < kEach; ++i) station_->SendQuote(thread * kEach + i);
        });
    }
    threads.clear();

    uint32_t sequence = 0;
    uint32_t next[kThreads] = {};
    ASSERT_EQ(Sent(), 100);
    for (int i = 0; i < Sent(); ++i) {
        for (const LanBroadcastRecord& record : Receive()) {
            const auto number = At<uint32_t>(record, 7);
            ASSERT_EQ(number % kEach, next[number / kEach]++);
            ASSERT_EQ(At<uint32_t>(record, 0), sequence++) << "a gap is a loss";
        }
    }
}

// The sanitizer sees a socket that is used after its end.
TEST_F(SenderTest, SocketCanGoWhileOthersSend) {
    LanSender& sender = Start();
    const std::jthread market([this](const std::stop_token& stop) {
        while (!stop.stop_requested()) station_->SendQuote();
    });
    for (int round = 0; round < 50; ++round) {
        sender.SetBroadcastCaster(network_.OpenCaster(port_.Number()));
        for (const int before = Sent(); Sent() == before;) std::this_thread::yield();
        sender.SetBroadcastCaster(nullptr);
        const int atTheEnd = Sent();
        EXPECT_FALSE(sender.BroadcastStatus());
        EXPECT_EQ(Sent(), atTheEnd);
    }
}

}  // namespace
}  // namespace transcoder
