/*
 * Checks that a Hong Kong market has no volume file and keeps its tick file in a folder of its
 * own.
 */
#include <gtest/gtest.h>

#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

TEST(RealtimeFiles, HongKongHasItsOwnFiles) {
    TestMarket hongKong(kHongKong, {});
    EXPECT_FALSE(hongKong.context.files.Has(RealtimeFile::kVolume));
    EXPECT_EQ(hongKong.context.files.PathOf(RealtimeFile::kTick), "..\\sysdata\\realtime\\Hkse\\ruktrann.hk");
}

}  // namespace
}  // namespace transcoder
