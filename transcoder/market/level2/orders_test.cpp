#include "transcoder/market/level2/orders.h"

#include <gtest/gtest.h>

#include "transcoder/market/level2/test_level2.h"

namespace transcoder {
namespace {

TEST(OrderData, OfTheOrdersAskedForThoseAmongTheLatestFiftyAreGiven) {
    TestLevel2 market(kShenzhen);
    for (int i = 0; i < 60; ++i)
        market.Slot(1).orders.AddOrder({-1, 5400, 1000 + i, 100, Level2OrderRecord::kSell});
    ASSERT_EQ(market.pushes.orders.size(), 60u);
    EXPECT_EQ(market.pushes.orders.back().code, "000001");
    EXPECT_EQ(int{market.pushes.orders.back().item.number}, 59);

    const HeldOrders held = market.Slot(1).orders.Held();
    EXPECT_EQ(held.GetFirstSeq(), 10);
    EXPECT_EQ(held.GetCount(), 50);
    const struct {
        int sequence;
        size_t asked;
        int first;
        int count;
    } cases[] = {
        {10, 583, 10, 50}, {48, 4, 48, 4}, {4, 10, 10, 4},  {4, 6, 0, 0},
        {59, 9, 59, 1},    {60, 9, 0, 0},  {-1, 583, 0, 0}, {INT32_MAX, 9, 0, 0},
    };
    for (const auto& [sequence, asked, first, count] : cases) {
        std::vector<Level2OrderRecord> orders(asked);
        ASSERT_EQ(held.GetOrders(orders, sequence), count) << sequence;
        for (int i = 0; i < count; ++i) {
            EXPECT_EQ(int{orders[i].number}, first + i);
            EXPECT_EQ(int{orders[i].price}, 1000 + first + i);
        }
    }
}

TEST(OrderQueue, OneSideIsReplacedWholeAndBothArePushed) {
    TestLevel2 market(kShanghai);
    COrderQueue& queue = market.Slot(1).queue;
    queue.SetQueue(Side::kBuy, 9990, 60, std::vector<double>(60, 100));
    queue.SetQueue(Side::kSell, 10010, 3, std::vector<double>{1, 2, 3});
    queue.SetQueue(Side::kSell, 10020, 1, std::vector<double>{7});

    ASSERT_EQ(market.pushes.queues.size(), 3u);
    for (const OrderQueues& both : {queue.Held(), market.pushes.queues.back().item}) {
        EXPECT_EQ(both.buy.price, 9990);
        EXPECT_EQ(both.buy.orders, 60);
        EXPECT_EQ(both.buy.volumes.back(), 100);
        EXPECT_EQ(both.sell.price, 10020);
        EXPECT_EQ(both.sell.volumes, (std::array<double, kQueueLength>{7}));
    }

    queue.KeepAt({9990, 10010});
    EXPECT_EQ(queue.Held().buy.orders, 60);
    EXPECT_EQ(queue.Held().sell.orders, 0);
}

}  // namespace
}  // namespace transcoder
