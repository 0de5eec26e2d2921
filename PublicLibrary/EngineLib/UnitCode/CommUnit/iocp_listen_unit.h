// The listening ports of a server engine and the thread that accepts their connections.
#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/socket.h"
#include "PublicLibrary/EngineLib/UnitCode/thread.h"
#include "platform/ready_set.h"

namespace engine {

class MIocpListenUnit {
public:
    // Gets each new socket, which never blocks, with the port that it came in on.
    using Accepted = std::function<void(SocketHandle, uint16_t, const platform::SocketAddress&)>;

    ~MIocpListenUnit() { Stop(); }

    Result Start(Accepted accepted);
    void RequestStop() { thread_.RequestStop(); }
    // Closes the ports.
    void Stop();

    // On every local address, from now on. The port, which the system chooses for 0, or a failure.
    Result AddListener(uint16_t port, int backlog);

private:
    static constexpr size_t kMaxListeners = 64;

    void Run();
    void Accept(SocketHandle listener, uint16_t port);

    Accepted accepted_;
    std::mutex mutex_;
    std::vector<SocketHandle> listeners_;
    platform::ReadySet ready_;
    MThreadRunner thread_;
};

}  // namespace engine
