// Which words of a period's parameter block belong to which indicator, and what a user may put into them.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace terminal {

constexpr int kIndicatorCount = 42;
constexpr int kIndicatorParamCount = 83;

struct IndicatorParamWords {
    int first = 0;
    int count = 0;
};

// By the indicator's number; 0 stands for the averages of price and volume. Words 66 to 69 belong to none:
// three more price averages, and the length of the price distribution.
constexpr std::array<IndicatorParamWords, kIndicatorCount + 1> kIndicatorParamTable = {{
    {0, 8},  {8, 3},  {11, 1}, {12, 2}, {14, 2}, {16, 2}, {18, 1}, {19, 5}, {24, 1}, {82, 1}, {25, 0},
    {25, 2}, {27, 1}, {28, 2}, {30, 3}, {33, 1}, {34, 1}, {35, 1}, {36, 1}, {37, 1}, {38, 1}, {39, 4},
    {43, 2}, {45, 2}, {47, 0}, {47, 1}, {48, 1}, {49, 1}, {50, 1}, {51, 1}, {52, 2}, {54, 4}, {58, 2},
    {60, 1}, {61, 1}, {62, 4}, {66, 0}, {70, 2}, {72, 4}, {76, 2}, {78, 3}, {81, 0}, {81, 1},
}};

struct IndicatorParamLine {
    std::string name;
    int16_t upper = 0;
    int16_t lower = 0;
    int16_t recommendedUpper = 0;
    int16_t recommendedLower = 0;
};

// The lines of "TECHPARA.INI" for the words from the first up to the limit, as far as the file has them.
// Nothing without the file.
std::optional<std::vector<IndicatorParamLine>> ReadIndicatorParams(int first = 0,
                                                                   int limit = kIndicatorParamCount);

}  // namespace terminal
