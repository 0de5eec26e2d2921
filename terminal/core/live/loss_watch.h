// Tells by the running numbers of the broadcast's records how many were lost. A transcoder counts on from
// record to record; a spare one that takes over has numbers of its own, and so has one that was started
// again.
#pragma once

#include <cstdint>
#include <vector>

namespace terminal {

enum class Loss {
    kNone,
    // Hardly any security missed more than one quote.
    kFew,
    // Also when another transcoder is heard.
    kMany,
};

class LossWatch {
public:
    // To be asked about each record in the order in which they come. From `many` lost records on it is kMany.
    Loss Hear(uint32_t sequence, int many);

private:
    // The next number of each sender, the one heard last in front.
    std::vector<uint32_t> next_;
};

}  // namespace terminal
