// How what the securities are worth wanders: with the market, with the industry and on its own. For the
// played day and for the past before it.
#pragma once

#include <random>

#include "sample/day/listing.h"

namespace sample {

// From the close to the opening call.
constexpr double kStepsOfNight = 500;

class Moves {
public:
    // Goes on to the next stretch of time, of so many steps of the played day.
    void GoOn(double steps, std::mt19937& random);

    // By which share of its value a security without members moves in it.
    double Of(const Security& security, std::mt19937& random);

private:
    std::normal_distribution<double> normal_;
    // A longer stretch moves by the root of its length as much as a step.
    double length_ = 0;
    // The market's last move, a part of which goes on.
    double market_ = 0;
    std::array<double, kIndustries.size()> industries_{};
};

}  // namespace sample
