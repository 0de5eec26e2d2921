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
        const char* unknown = "";
    } kCases[] = {
        {{}, {}, false},
        {{"/isha", "/TEST"}, {true, false, false}, true},
        {{"/IALL", "/IHK"}, {true, true, true}, false},
        {{"/IHK", "/IHK"}, {false, false, true}, false},
        {{"x/iSzn  /test"}, {false, true, false}, true},
        {{"/ISHAX", "/ISH IALL", "-test", "", "/IHK"}, {false, false, true}, false, "/ISHAX /ISH IALL -test"},
        {{"/", "TEST", "/ IALL"}, {}, false, "/ TEST / IALL"},
        {{"/isha/test", "//test"}, {}, false, "/isha/test //test"},
    };
    for (const auto& [arguments, forced, test, unknown] : kCases) {
        SCOPED_TRACE(testing::PrintToString(arguments));
        const StartOptions options = ParseCommandLine(arguments);
        EXPECT_EQ(options.g_bForceFullInit, forced);
        EXPECT_EQ(options.g_bTestMode, test);
        EXPECT_EQ(options.unknownWords, unknown);
    }
}

}  // namespace
}  // namespace transcoder
