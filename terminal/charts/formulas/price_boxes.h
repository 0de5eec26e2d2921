// The new three-price line: boxes that follow the closes. A box goes on in the direction of the one before it
// as soon as a close lies beyond that one's end, but turns only beyond the ends of the last four.
#pragma once

#include "terminal/core/history/bar_record.h"

namespace terminal {

// Rises when it ends above its start.
struct PriceBox {
    int64_t start = 0;
    int64_t end = 0;

    bool operator==(const PriceBox&) const = default;
};

// Oldest first. They begin behind the first four closes that only rise or only fall; not every bar has one.
std::vector<PriceBox> ComputeTbl(const Bars& bars);

}  // namespace terminal
