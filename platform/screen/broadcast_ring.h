// The receiver of the LAN broadcast: a thread of its own puts each datagram into a ring, from which one other
// thread takes them in their order. What comes while the ring is full is lost.
#pragma once

#include <cstdint>

#include "common/wire/lan_scrambler.h"
#include "platform/errors.h"

namespace platform {

class BroadcastRing {
public:
    // Hears the port on every address, beside other receivers of this machine, until its end.
    Result Start(uint16_t port);
    // What the thread does with a datagram; without Start, for whoever stands in for it. False when full.
    bool Put(const common::BroadcastBlock& block);
    // False when there is none.
    bool Take(common::BroadcastBlock& block);
};

}  // namespace platform
