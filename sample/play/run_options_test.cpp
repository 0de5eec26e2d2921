#include "sample/play/run_options.h"

#include <gtest/gtest.h>

namespace sample {
namespace {

TEST(RunOptions, TakesTheUsersRootOverTheDefaultBeforeIt) {
    const RunOptions options = ReadRunOptions({"--root", "default", "--speed", "60", "--root", "own"});
    EXPECT_EQ(options.root, "own");
    EXPECT_EQ(options.speed, 60);
    EXPECT_TRUE(options.hasWindows);
    EXPECT_FALSE(options.wantsHelp);
    EXPECT_TRUE(ReadRunOptions({"--help"}).wantsHelp);
}

TEST(RunOptions, PlaysInRealTimeOnlyWhereSomebodySeesIt) {
    EXPECT_EQ(ReadRunOptions({"--root", "own"}).speed, 1);
    EXPECT_EQ(ReadRunOptions({"--root", "own", "--no-window"}).speed, kSpeedWithoutWindows);
    EXPECT_EQ(ReadRunOptions({"--speed", "1", "--root", "own", "--no-window"}).speed, 1);
}

TEST(RunOptions, RefusesWhatItWouldHaveToGuess) {
    const std::vector<std::string> kEndings[] = {
        {"--speed"},         {"--speed", "0"}, {"--speed", "1001"}, {"--speed", "1.5"},
        {"--speed", "fast"}, {"--root"},       {"--nowindow"},      {"--root", "--no-window"}};
    for (std::vector<std::string> arguments : kEndings) {
        arguments.insert(arguments.begin(), {"--root", "default"});
        EXPECT_THROW(ReadRunOptions(arguments), std::runtime_error) << arguments.back();
    }
}

}  // namespace
}  // namespace sample
