// Cuts the gateway's stream into messages and hands what they tell to the store, whatever their protocol.
// Used by one thread at a time.
#pragma once

#include <string>

#include "v5source/store/market_store.h"

namespace v5 {

class GatewayParser {
public:
    explicit GatewayParser(MProcessIO& store) : store_(store) {}
    virtual ~GatewayParser() = default;

    // Another stream begins. Gives the bytes of the old one's last message, which never became whole.
    size_t Reset();
    // Before the stream's day is loaded, its quotes are passed over; its announcements aren't.
    void SetLoaded(bool isLoaded) { isLoaded_ = isLoaded; }
    bool IsLoaded() const { return isLoaded_; }
    // Snapshots of this stream were among them: they may not come again.
    bool HasMissedSnapshots() const { return hasMissedSnapshots_; }
    // The gateway serves this stream: it has said more than an answer to the logon. Who hangs up behind that,
    // or behind a refusal, doesn't.
    bool IsServed() const { return isServed_; }

    void Feed(common::Bytes chunk);

protected:
    // Takes what is whole off the input's front. The rest comes again with the next chunk.
    virtual void TakeMessages(common::Bytes& input) = 0;
    void MissSnapshots() { hasMissedSnapshots_ = true; }
    void MarkServed() { isServed_ = true; }

    MProcessIO& store_;

private:
    bool isLoaded_ = false;
    bool hasMissedSnapshots_ = false;
    bool isServed_ = false;
    // Begins with a message that isn't whole yet.
    std::string rest_;
};

}  // namespace v5
