// The terminal's connection to the data service: a stream of bytes. Its waits are the screen's, so they throw
// ScreenClosed. What comes at once is waited for without the screen, which would show a half drawn page.
#pragma once

#include "platform/ipx.h"
#include "platform/screen/deadline.h"
#include "platform/screen/screen.h"

namespace terminal {

class KSpxConn {
public:
    explicit KSpxConn(platform::Screen& screen) : screen_(screen) {}
    ~KSpxConn() { Close(); }
    KSpxConn(const KSpxConn&) = delete;
    KSpxConn& operator=(const KSpxConn&) = delete;

    // Begins a connection, in place of an earlier one.
    bool Begin(const platform::IpxAddress& address);
    // kTimedOut while the peer hasn't answered yet, or another failure.
    platform::Result AwaitPeer(const platform::Deadline& end);
    void Close();
    bool IsOpen() const { return socket_ != platform::kNoSocket; }

    // False when it can't take them all at once, which a living service always can.
    bool Send(common::Bytes data);
    // As many bytes as have come, kTimedOut, or another failure once the connection is of no more use:
    // kNotOpen when the peer has closed it.
    platform::Result Receive(common::MutableBytes buffer, const platform::Deadline& end);

private:
    platform::Result Await(platform::SocketWait& wait, const platform::Deadline& end);

    platform::Screen& screen_;
    platform::SocketHandle socket_ = platform::kNoSocket;
};

}  // namespace terminal
