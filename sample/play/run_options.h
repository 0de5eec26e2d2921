// The command line of "./run".
#pragma once

#include <string>
#include <vector>

namespace sample {

constexpr int kHighestSpeed = 1000;
// A day in 90 seconds, when nobody sees it.
constexpr int kSpeedWithoutWindows = 300;

struct RunOptions {
    int speed = 1;
    bool hasWindows = true;
    std::string root{};
    // Nothing else is to be done.
    bool wantsHelp = false;
};

constexpr char kUsage[] =
    "usage: play_day --root DIR [--speed N] [--no-window]\n"
    "\"./run\" builds and starts this program; \"./run --help\" tells what the options do.\n";

// Reads the arguments behind the program's name; of two that differ the later one holds. Throws what is
// wrong.
RunOptions ReadRunOptions(const std::vector<std::string>& arguments);

}  // namespace sample
