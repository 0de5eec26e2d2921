// "rukJqpj": the weighted-average rates of Shenzhen's repos, one record each.
#pragma once

#include <cstdint>

namespace common {

#pragma pack(push, 1)
struct WeightedAverage {
    char code[6];
    uint32_t rate;
    // Basis points.
    int64_t rateChange;
    uint32_t prevRate;
    int64_t lastChange;
    // Until the first quote of the day.
    uint8_t isNew;
    uint8_t reserved[9];
};
#pragma pack(pop)
static_assert(sizeof(WeightedAverage) == 40);

}  // namespace common
