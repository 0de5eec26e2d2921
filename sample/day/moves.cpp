#include "sample/day/moves.h"

#include <cmath>

namespace sample {
namespace {

// The usual move of a value in one step. Over the 4,800 of a day they come to 0.8, 0.7 and 1.4 per cent.
constexpr double kMarketMove = 2.4e-5;
constexpr double kIndustryMove = 1e-4;
constexpr double kOwnMove = 2e-4;
constexpr double kBondMove = 1e-5;
// The part of the market's move that lasts from one step to the next.
constexpr double kLastingShare = 0.8;

}  // namespace

void Moves::GoOn(double steps, std::mt19937& random) {
    length_ = std::sqrt(steps);
    // In a long stretch nothing is left of the move before it, and each step has moved those behind it.
    const double lastingShare = std::pow(kLastingShare, steps);
    const double weight = (1 - lastingShare) / (1 - kLastingShare);
    market_ = lastingShare * market_ + weight * kMarketMove * normal_(random);
    for (double& move : industries_) move = kIndustryMove * normal_(random);
}

double Moves::Of(const Security& security, std::mt19937& random) {
    if (security.kind == Kind::kBond) return kBondMove * normal_(random) * length_;
    if (security.kind == Kind::kRepo) return kOwnMove * normal_(random) * length_;
    double move = market_;
    if (security.IsShare()) move += industries_[security.industry] + kOwnMove * normal_(random);
    return move * length_;
}

}  // namespace sample
