// What the messages of an upstream server do to its client's quotes and, with Level 2, to the containers of
// single trades and orders. For the client's thread.
#pragma once

#include <vector>

#include "common/wire/upstream_messages.h"
#include "transcoder/market/quote_table.h"

namespace transcoder {

struct UpstreamMessage {
    common::UpstreamFunction function;
    uint16_t sequence;
    int16_t status;
    // Behind the head.
    common::Bytes data;

    bool IsReply() const { return sequence < common::kFirstUpstreamPush; }
    bool IsLastFrame() const {
        return status % common::kFramesInStatus >= status / common::kFramesInStatus - 1;
    }
};

enum class Taken {
    // A record that can't be. It was logged, and what came before it stays.
    kBad,
    kMore,
    // This was the last frame of a reply.
    kDone,
};

}  // namespace transcoder
