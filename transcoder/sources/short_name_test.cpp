#include "transcoder/sources/short_name.h"

#include <gtest/gtest.h>

namespace transcoder {
namespace {

using namespace std::string_view_literals;

TEST(ShortName, IsEightPrintableBytes) {
    const std::pair<std::string_view, std::string_view> cases[] = {
        {"浦发银行", "浦发银行"}, {"*ST海润光伏", "*ST海润 "}, {"ST海润光伏", "ST海润光"},
        {"A\0B"sv, "A B     "},   {"万科ＡXY", "万科ＡXY"},    {"", "        "},
    };
    for (const auto& [given, fixed] : cases) {
        QuoteRecord quote{};
        FixShortName(given, quote);
        EXPECT_EQ(std::string_view(quote.name, sizeof(quote.name)), fixed);
    }
}

}  // namespace
}  // namespace transcoder
