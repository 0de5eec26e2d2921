#include "terminal/core/live/loss_watch.h"

#include <algorithm>
#include <utility>

namespace terminal {
namespace {

// Each of the three markets may have its own, and while one takes over from another, both may be heard.
constexpr size_t kMostSenders = 4;
// A datagram that was repeated or overtaken lies no further back.
constexpr uint32_t kLateRecords = 64;

}  // namespace

Loss LossWatch::Hear(uint32_t sequence, int many) {
    const auto distance = [sequence](uint32_t next) { return sequence - next + kLateRecords; };
    const auto nearest = std::ranges::min_element(next_, {}, distance);
    if (nearest == next_.end() || distance(*nearest) >= kLateRecords + many) {
        if (next_.size() == kMostSenders) next_.pop_back();
        next_.insert(next_.begin(), sequence + 1);
        return next_.size() == 1 ? Loss::kNone : Loss::kMany;
    }
    std::rotate(next_.begin(), nearest, nearest + 1);
    if (distance(next_[0]) < kLateRecords) return Loss::kNone;
    return std::exchange(next_[0], sequence + 1) == sequence ? Loss::kNone : Loss::kFew;
}

}  // namespace terminal
