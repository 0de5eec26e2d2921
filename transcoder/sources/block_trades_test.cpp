#include "transcoder/sources/block_trades.h"

#include <gmock/gmock.h>

#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

using testing::HasSubstr;

TEST(BlockTrades, SaysThatItHasNoSourceAndWarnsWhoeverAskedForIt) {
    const platform::TestFolder folder;
    const platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    CreateLogDirectory();
    CBlockTradeService service;
    service.Start(false);
    EXPECT_THAT(ReadWhole("log\\s240305.log"), HasSubstr("未配置数据源"));
    EXPECT_EQ(ReadWhole("log\\e240305.log"), "");

    service.Stop();
    platform::ReplaceFile("l2mdx.ini", "[BLOCKTRAD]\nEnable=1\n");
    service.Start(true);
    EXPECT_THAT(ReadWhole("log\\e240305.log"), HasSubstr("未配置数据源"));
}

}  // namespace
}  // namespace transcoder
