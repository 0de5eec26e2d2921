#include "transcoder/market/source/warrant_table.h"

#include <gtest/gtest.h>

#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

TEST(WarrantTable, FindsCodesWithoutRegardToLetterCase) {
    std::vector<WarrantRecord> warrants;
    for (const std::string_view code : {"58000b", "580001", "58000B", "580000"}) {
        WarrantRecord& warrant = warrants.emplace_back();
        SetText(warrant.code, code);
        warrant.ratio = static_cast<double>(warrants.size());
    }
    WarrantTable table;
    EXPECT_EQ(table.FindWarrant("580000"), nullptr);
    table.Set(warrants);

    const std::pair<std::string_view, double> cases[] = {
        {"580000", 4}, {"580001", 2}, {"58000b", 1}, {"58000B", 1}};
    for (const auto& [code, ratio] : cases) {
        const WarrantRecord* found = table.FindWarrant(code);
        ASSERT_NE(found, nullptr) << code;
        EXPECT_EQ(double{found->ratio}, ratio) << code;
    }
    for (const std::string_view code : {"58000", "5800000", "580002", "59", ""})
        EXPECT_EQ(table.FindWarrant(code), nullptr) << code;
}

}  // namespace
}  // namespace transcoder
