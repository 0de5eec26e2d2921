// What the sample's servers for the frames of the relay protocol share: they take what their clients send one
// after the other, and a test can make them misbehave.
#pragma once

#include <mutex>
#include <string_view>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/srv_comm_iocp.h"
#include "platform/threads.h"
#include "sample/relay/fault_script.h"

namespace sample {

class FrameServer {
public:
    // For tests.
    void Misbehave(std::string_view script);
    bool HasMisbehaved();

protected:
    using Message = engine::IocpRequestHeader;

    // Its derived class has called Stop.
    ~FrameServer() = default;

    // Listens on so many ports. The system chooses them; failures are thrown.
    std::vector<uint16_t> ListenOn(int count);
    void Stop();

    // Called with the lock held: a request, or the beginning or the end of a link.
    virtual void Take(const Message& message, common::Bytes body) = 0;

    engine::MSrvCommIocp server_;
    // Guards what the derived class knows of its clients, and keeps each one's frames in order.
    std::mutex mutex_;
    FaultScript faults_;

private:
    void Run();

    platform::Thread thread_;
};

}  // namespace sample
