// The base and quote driver of Hong Kong: a UDP socket and the thread "HkRecvData", which feeds what it
// receives to the table. The port is key "Port" of section "HK" in "l2mdx.ini". It must not be that of our
// own broadcast, some of whose records it would take for the feed's.
#pragma once

#include <cstdint>

#include "platform/sockets.h"
#include "transcoder/base/thread.h"
#include "transcoder/sources/hong_kong/hk_feed.h"

namespace transcoder {

constexpr uint16_t kDefaultHkPort = 16400;

class CHkClient final : public HkFeed {
public:
    using HkFeed::HkFeed;
    ~CHkClient() override { Stop(); }

    // Not from two threads at once. A client that runs goes on undisturbed; a failure is logged.
    bool Start() override;
    bool Stop() override;

private:
    bool OpenSocket();
    void ReceivePass(common::MutableBytes buffer);
    void Receive();

    platform::SocketHandle socket_ = platform::kNoSocket;
    MThread thread_;
};

}  // namespace transcoder
