#include "terminal/core/live/loss_watch.h"

#include <gmock/gmock.h>

namespace terminal {
namespace {

using enum Loss;

TEST(LossWatch, TellsLossesFromOtherNumbers) {
    constexpr int kStocks = 100;
    const struct {
        const char* what;
        std::vector<uint32_t> numbers;
        std::vector<Loss> losses;
    } cases[] = {
        {"in order, past the one that nobody takes",
         {0xFFFFFFFD, 0xFFFFFFFE, 0, 1},
         {kNone, kNone, kFew, kNone}},
        {"repeated", {8, 9, 10, 11, 8, 9, 10, 11, 12}, std::vector(9, kNone)},
        {"a datagram that was overtaken",
         {8, 13, 9, 10, 11, 12, 14},
         {kNone, kFew, kNone, kNone, kNone, kNone, kNone}},
        {"a few, then many", {8, 108, 208, 309, 310}, {kNone, kFew, kFew, kMany, kNone}},
        {"another one takes over, ahead or behind, while both are heard",
         {5000, 9000, 5001, 9001, 9002, 700, 9003, 701, 702},
         {kNone, kMany, kNone, kNone, kNone, kMany, kNone, kNone, kNone}},
        {"three that share the markets",
         {100, 5000, 9000, 101, 5001, 9001, 102},
         {kNone, kMany, kMany, kNone, kNone, kNone, kNone}},
        {"another one with numbers close by",
         {5000, 5050, 5001, 5051, 5002, 5052},
         {kNone, kFew, kNone, kNone, kNone, kNone}},
    };
    for (const auto& [what, numbers, losses] : cases) {
        LossWatch watch;
        std::vector<Loss> told;
        for (const uint32_t number : numbers) told.push_back(watch.Hear(number, kStocks));
        EXPECT_EQ(told, losses) << what;
    }
}

}  // namespace
}  // namespace terminal
