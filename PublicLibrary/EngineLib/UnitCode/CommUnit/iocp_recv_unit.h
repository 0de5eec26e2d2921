// The loops of a server engine: each serves its part of the links, takes requests out of what arrives, sends
// on what waits, and is the only one that closes a link.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/iocp_send_unit.h"
#include "PublicLibrary/EngineLib/UnitCode/CommUnit/request_frame.h"
#include "PublicLibrary/EngineLib/UnitCode/thread.h"

namespace engine {

class MIocpRecvUnit {
public:
    // What an exception in a loop goes to, as a title and a text.
    using Print = std::function<void(const MString&, const MString&)>;

    MIocpRecvUnit(IocpState& state, MIocpSendUnit& sends) : state_(state), sends_(sends) {}

    Result Start(Print print);
    void RequestStop();
    // Closes all links.
    void Stop();

    // Takes the socket, also when it fails. One thread adds links.
    Result AddLink(SocketHandle socket, uint16_t listeningPort, const platform::SocketAddress& peer);
    Result CloseLink(uint32_t number, bool soft);

    // Packed requests for the host keep their head.
    std::atomic<bool> givesWholeFrames = false;

private:
    struct Loop {
        LinkSweep sweep;
        RequestReader reader;
        // Ends before what it uses.
        MThreadRunner thread;
    };
    // Why a link is to end.
    using Ending = std::optional<IocpMessageKind>;

    void Run(Loop& loop);
    void Serve(Loop& loop, const platform::ReadySocket& ready);
    Ending Transfer(Loop& loop, const platform::ReadySocket& ready, IocpLink& link);
    Ending Receive(RequestReader& reader, IocpConnection& connection);
    Result TakeRequests(RequestReader& reader, IocpConnection& connection);
    void PutRequest(const RequestReader& request, IocpConnection& connection);

    void SweepLinks(const Loop& loop);
    bool IsOver(const IocpConnection& connection) const;
    void ClearLink(uint32_t number, IocpMessageKind kind);

    IocpState& state_;
    MIocpSendUnit& sends_;
    Print print_;
    std::vector<std::unique_ptr<Loop>> loops_;
};

}  // namespace engine
