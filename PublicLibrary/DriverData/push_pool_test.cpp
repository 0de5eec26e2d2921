#include "PublicLibrary/DriverData/push_pool.h"

#include <gtest/gtest.h>

#include "PublicLibrary/DriverData/test_host.h"
#include "common/wire/driver_records.h"

namespace driverdata {
namespace {

using common::QuoteItem;

struct PushPool : testing::Test {
    PushPool() { host.SetBlock(listener.Block()); }

    template <size_t kSize>
    engine::Result PutBytes() {
        return pool.PutData(QuoteItem::kStock, std::array<uint8_t, kSize>{});
    }

    TestHost listener;
    DriverHost host{common::kShenzhenL1Market};
    uint32_t time = 0;
    MPushPool pool{host, common::kQuotePush, 8000, [this] { return time; }};
};

TEST_F(PushPool, BringsItemsBehindTheTimeOfTheirFrame) {
    pool.PutData(QuoteItem::kStockStatus, common::StockStatusRecord{{'0', '0', '0', '0', '0', '1'}, {'T'}});
    pool.PutData(common::StatusItem::kMark, common::MarkRecord{{'3', '0', '0', '0', '0', '1'}, '*'});
    time = 0x01020304;
    EXPECT_EQ(pool.PushOutOnce(), 19u);
    EXPECT_EQ(listener.TakePushes(),
              "50/1/77/0 04030201"
              "0330303030303154000000"
              "003330303030312A\n");
    EXPECT_EQ(pool.PushOutOnce(), 0u);
    EXPECT_EQ(listener.TakePushes(), "");
}

TEST_F(PushPool, PushesOutFiftyRecordsAtOnce) {
    for (int i = 0; i < 49; ++i) PutBytes<9>();
    EXPECT_EQ(listener.TakeLengths(), "");
    PutBytes<9>();
    EXPECT_EQ(listener.TakeLengths(), "504 ");
}

TEST_F(PushPool, NeverPushesMoreThanTheHostTakes) {
    PutBytes<2999>();
    EXPECT_EQ(PutBytes<6999>(), engine::kSuccess);
    EXPECT_EQ(listener.TakeLengths(), "3004 ");
    EXPECT_EQ(PutBytes<995>(), engine::kSuccess);
    EXPECT_EQ(PutBytes<1>(), engine::kSuccess);
    EXPECT_EQ(listener.TakeLengths(), "8000 ");

    host.SetBlock(listener.Block(100));
    EXPECT_EQ(PutBytes<96>(), engine::kLoopbufFull);
    EXPECT_EQ(listener.TakeLog(), "2 MPushPool: <MPushPool>PutData错误[Err:-1610612716]\n");
    EXPECT_EQ(PutBytes<95>(), engine::kSuccess);
    EXPECT_EQ(listener.TakeLengths(), "6 ");
}

TEST_F(PushPool, LogsTextsThatLookLikeFormats) {
    host.Log(common::kDriverError, "server", "refused: %s", "100%s%n");
    EXPECT_EQ(listener.TakeLog(), "3 server: refused: 100%s%n\n");
}

}  // namespace
}  // namespace driverdata
