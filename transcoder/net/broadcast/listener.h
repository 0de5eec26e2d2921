// The receiving side of the LAN broadcast in a spare transcoder: a socket and the thread "listen", which
// feeds a PartnerWatch. UDP and IPX arrive alike. The port is shared with other receivers of the machine,
// which all get what is sent to a broadcast address.
#pragma once

#include <cstdint>

#include "platform/sockets.h"
#include "transcoder/base/thread.h"
#include "transcoder/net/broadcast/partner_watch.h"

namespace transcoder {

class CListener {
public:
    // The port in the machine's byte order. The state must outlive it.
    CListener(const BroadcastSettings& settings, EngineState& state, uint16_t port,
              PartnerWatch::IsOnOurTree isOnOurTree);
    ~CListener() { Close(); }

    // Not from two threads at once. A failure is logged; no silence is noticed then, so a spare stays silent.
    bool Open();
    void Close();

    const PartnerWatch& GetWatch() const { return watch_; }

private:
    bool Fail(std::string_view warning);
    void Listen();

    const uint16_t port_;
    PartnerWatch watch_;
    platform::SocketHandle socket_ = platform::kNoSocket;
    MThread thread_;
};

}  // namespace transcoder
