#include "v5source/link/gateway_parser.h"

namespace v5 {

size_t GatewayParser::Reset() {
    const size_t unfinished = rest_.size();
    rest_.clear();
    hasMissedSnapshots_ = false;
    isServed_ = false;
    return unfinished;
}

void GatewayParser::Feed(common::Bytes chunk) {
    if (rest_.empty()) {
        TakeMessages(chunk);
        rest_ = common::TextOf(chunk);
    } else {
        rest_ += common::TextOf(chunk);
        common::Bytes input = common::BytesOf(rest_);
        TakeMessages(input);
        rest_.erase(0, rest_.size() - input.size());
    }
    store_.FlushPushPools();
}

}  // namespace v5
