#include "transcoder/drivers/level1_adapters.h"

#include <gtest/gtest.h>

#include "transcoder/drivers/test_adapter.h"

namespace transcoder {
namespace {

struct ShanghaiL1 : TestAdapter<TqDrvShL1> {
    ShanghaiL1() : TestAdapter(kShanghaiL1Role, "played_shanghail1.so", "ShL1") {}
};

TEST(Level1Adapter, TakesTheDriversTablesAndPushes) {
    ShanghaiL1 test;
    ASSERT_TRUE(test.LogIn()) << test.Log('s') << test.Log('e');
    EXPECT_EQ(test.adapter->GetStockCount(), 3);
    EXPECT_EQ(+test.Quote("600000").last, 10000u);

    test.Push(common::kQuotePush, MakeQuotePush(test.role, 93501, 3), true);
    EXPECT_EQ(+test.Quote("600000").last, 10030u);
    EXPECT_EQ(+test.Quote("000001").volume, 300);
}

}  // namespace
}  // namespace transcoder
