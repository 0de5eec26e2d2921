// The command line of "./run".
#pragma once

#include <string>
#include <vector>

namespace sample {

constexpr int kHighestSpeed = 1000;

struct RunOptions {
    int speed = 1;
    bool hasWindows = true;
    std::string root{};
};

// Of the arguments behind the program's name; of two that differ the later one holds. Throws what is wrong.
RunOptions ReadRunOptions(const std::vector<std::string>& arguments);

}  // namespace sample
