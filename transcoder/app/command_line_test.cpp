#include "transcoder/app/command_line.h"

#include <gtest/gtest.h>

#include <vector>

namespace transcoder {
namespace {

TEST(CommandLine, SetsWhatItsSwitchesName) {
    const struct {
        std::vector<const char*> arguments;
        std::array<bool, common::kMarketCount> forced;
        bool test;
    } kCases[] = {
        {{}, {}, false},
        {{"/isha", "/TEST"}, {true, false, false}, true},
        {{"/IALL", "/IHK"}, {true, true, true}, false},
        {{"/IHK", "/IHK"}, {false, false, true}, false},
        {{"x/iSzn  /test"}, {false, true, false}, true},
        {{"/ISHAX", "/ISH", "IALL", "-test", ""}, {}, false},
        {{"/", "TEST", "/ IALL"}, {}, false},
        {{"/isha/test", "//test"}, {}, false},
    };
    for (const auto& [arguments, forced, test] : kCases) {
        SCOPED_TRACE(testing::PrintToString(arguments));
        const StartOptions options = ParseCommandLine(arguments);
        EXPECT_EQ(options.g_bForceFullInit, forced);
        EXPECT_EQ(options.g_bTestMode, test);
    }
}

}  // namespace
}  // namespace transcoder
