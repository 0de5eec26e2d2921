#include "transcoder/sources/hong_kong/hk_client.h"

#include <gmock/gmock.h>

#include "common/text.h"
#include "platform/test_wait.h"
#include "transcoder/sources/hong_kong/test_feed.h"

namespace transcoder {
namespace {

class HkClientTest : public testing::Test, protected WaitingHkMarket {
protected:
    // The port is one that nobody else has, and the test holds it at first.
    HkClientTest() {
        platform::Bind(holder_, {platform::ParseAddress("127.0.0.1"), 0}, false);
        platform::GetLocalAddress(holder_, address_);
        SetPort(address_.port);
    }
    ~HkClientTest() override { platform::CloseSocket(sender_); }

    static void SetPort(int port) {
        platform::ReplaceFile("l2mdx.ini", common::Format("[HK]\nPort=%d\n", port));
    }
    void Send(const std::string& datagram) { platform::SendTo(sender_, common::BytesOf(datagram), address_); }

    const platform::SocketHandle holder_ = platform::CreateSocket(platform::SocketKind::kDatagram);
    const platform::SocketHandle sender_ = platform::CreateSocket(platform::SocketKind::kDatagram);
    platform::SocketAddress address_;
    CHkClient client_{host};
};

TEST_F(HkClientTest, HearsItsPortFromStartToStop) {
    platform::CloseSocket(holder_);
    for (const int date : {5, 6}) {
        clock.SetTime({2024, 3, date, 9, 20, 0});
        ASSERT_TRUE(client_.Start());
        EXPECT_FALSE(client_.IsWorking());
        // More than the four records of our own broadcast.
        std::vector records(9, FeedQuote("00001"));
        const std::string newest = common::Format("0070%d", date);
        records.push_back(FeedQuote(newest));
        Send("");
        Send(FeedDatagram(records));
        QuoteRecord quote;
        ASSERT_TRUE(platform::Eventually([&] { return client_.GetStockByCode(newest, quote); }));

        ASSERT_TRUE(client_.Start());
        clock.Advance(kHkNewCodesMillis);
        ASSERT_TRUE(platform::Eventually([&] { return client_.IsCodeTableReady(20240300 + date); }));
        ASSERT_TRUE(client_.GetStockByCode(newest, quote));
        EXPECT_EQ(uint32_t{quote.prevClose}, 10000u);
        EXPECT_TRUE(client_.Stop());
        EXPECT_FALSE(client_.IsWorking());
    }
}

TEST_F(HkClientTest, AFailedStartCanBeTriedAgain) {
    EXPECT_FALSE(client_.Start());
    EXPECT_THAT(Errors(), testing::HasSubstr(common::Format("端口[%d]失败", address_.port)));
    platform::CloseSocket(holder_);
    SetPort(address_.port + 65536);
    EXPECT_FALSE(client_.Start());
    SetPort(address_.port);
    host.marketData = nullptr;
    EXPECT_FALSE(client_.Start());
    host.marketData = &data;
    EXPECT_TRUE(client_.Start());
}

}  // namespace
}  // namespace transcoder
