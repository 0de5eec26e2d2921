#include "v5source/link/gateway_parser.h"

namespace v5 {

size_t GatewayParser::Reset() {
    const size_t unfinished = rest_.size();
    rest_.clear();
    hasMissedSnapshots_ = false;
    return unfinished;
}

void GatewayParser::Feed(common::Bytes chunk) {
    if (rest_.empty()) {
        TakeMessages(chunk);
        rest_.assign(chunk.begin(), chunk.end());
    } else {
        rest_.insert(rest_.end(), chunk.begin(), chunk.end());
        common::Bytes input = rest_;
        TakeMessages(input);
        rest_.erase(rest_.begin(), rest_.end() - static_cast<ptrdiff_t>(input.size()));
    }
    store_.FlushPushPools();
}

}  // namespace v5
