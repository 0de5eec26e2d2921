#include "transcoder/market/alerts/alert_thresholds.h"

#include <gtest/gtest.h>

#include "transcoder/market/alerts/test_alerts.h"

namespace transcoder {
namespace {

TEST(AlertThresholds, MinutesStayWithinTheMinutePrices) {
    const platform::TestFolder folder;
    for (const auto& [minutes, place] : {std::pair(1, 0), {30, 29}, {31, 5}, {0, 5}, {INT32_MIN, 5}}) {
        WriteAlertSettings(common::Format("[fastupdown]\nuptime=%d\n", minutes));
        EXPECT_EQ(ReadAlertThresholds(".").fastupdown.uptime, place) << minutes;
        EXPECT_EQ(ReadAlertThresholds(".").fastupdown.downtime, 4);
    }
}

TEST(AlertThresholds, WhatIsOutOfRangeFallsBack) {
    const platform::TestFolder folder;
    const auto read = [](int indexrate, int permillage, int frozentime) {
        WriteAlertSettings(common::Format(
            "[fastupdown]\nindexrate=%d\n[openlimit]\npermillage=%d\n[largeupdown]\nfrozentime=%d\n",
            indexrate, permillage, frozentime));
        const AlertThresholds got = ReadAlertThresholds(".");
        return std::tuple(got.fastupdown.indexrate, got.openlimit.permillage, got.largeupdown.frozentime);
    };
    EXPECT_EQ(read(1, 999, 0), std::tuple(1, 999, 0));
    EXPECT_EQ(read(0, 1000, -1), std::tuple(2, 5, 5));
}

}  // namespace
}  // namespace transcoder
