#include "v5source/parameters/price_limits.h"

#include <gtest/gtest.h>

#include <random>

#include "common/text.h"
#include "v5source/parameters/parameter_file.h"

namespace v5 {
namespace {

// Prices count in thousandths of a yuan, as the records hold them.
TEST(PriceLimits, AreWholeStepsOfThePriceWithEachHalfRoundedUp) {
    constexpr int kParts = 1000;
    std::mt19937 random;
    for (const int step : {1, 10}) {
        for (const int percent : {5, 10, 20, 30}) {
            XmlDocument file;
            ASSERT_TRUE(file.Parse(common::Format(
                "<Security><PriceTick>%.4f</PriceTick><PriceLimitSetting><Setting><Type>T</Type>"
                "<HasPriceLimit>Y</HasPriceLimit><LimitType>1</LimitType>"
                "<LimitUpRate>%.3f</LimitUpRate><LimitDownRate>%.3f</LimitDownRate>"
                "</Setting></PriceLimitSetting></Security>",
                step / 1000.0, percent / 100.0, percent / 100.0)));
            PriceLimits limits;
            limits.ReadAuction("000001", *file.GetTop().FindChild("Security"));
            for (int i = 0; i < 20'000; ++i) {
                const int steps = std::uniform_int_distribution(1, 200'000)(random);
                const std::string prevClose = common::Format("%.4f", steps * step / 1000.0);
                const PriceRange range = limits.Find("000001", common::ParseDouble(prevClose));
                const auto rounded = [&](int part) {
                    return static_cast<uint32_t>((int64_t{steps} * part + 50) / 100 * step);
                };
                ASSERT_EQ(PriceOf(range.up, kParts), rounded(100 + percent)) << prevClose;
                ASSERT_EQ(PriceOf(range.down, kParts), rounded(100 - percent)) << prevClose;
            }
            EXPECT_GT(limits.Find("000001", 1e300).up, 0);
        }
    }
}

}  // namespace
}  // namespace v5
