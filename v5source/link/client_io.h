// The driver's connection to the exchange's gateway: its thread connects while a connection is wanted, hands
// on what comes, and connects anew when the gateway closes or falls silent.
#pragma once

#include <atomic>
#include <mutex>

#include "PublicLibrary/DriverData/link_account.h"
#include "PublicLibrary/EngineLib/UnitCode/socket.h"
#include "PublicLibrary/EngineLib/UnitCode/thread.h"
#include "v5source/settings/options.h"

namespace v5 {

// One thread at a time starts and stops it; any may call the rest.
class MClientIO {
public:
    // While one lives, nothing more of the stream is read, and what was read has been handed on.
    class StreamHold {
    public:
        explicit StreamHold(MClientIO& link);

    private:
        std::unique_lock<std::mutex> lock_;
    };

    MClientIO(const MOptionIO& options, const driverdata::DriverHost& host)
        : options_(options), host_(host) {}
    // Every derived class stops the link first.
    virtual ~MClientIO() = default;

    virtual engine::Result Start();
    virtual void Stop();
    // Also outside the announcement window.
    void SetKeepConnected(bool keeps) { keepsConnected_ = keeps; }
    virtual driverdata::LinkTimes GetStatus() const { return account_.Get(); }

protected:
    // All on the link's thread.
    virtual void OnConnected() = 0;
    virtual void ProcessData(common::Bytes data) = 0;
    // About once a second while it is connected.
    virtual void OnTimer() = 0;
    engine::Result Send(common::Bytes message);
    // Until then the gateway may only seem to be there.
    void MarkConnected() { account_.SetConnected(true); }

    const MOptionIO& options_;
    const driverdata::DriverHost& host_;

private:
    enum class Reason { kWanted, kPeerClosed, kBroken };

    void Run();
    void Pass();
    bool IsWanted() const { return keepsConnected_ || options_.IsInAnnouncementWindow(); }
    engine::Result Connect();
    void Disconnect(Reason reason);
    void Serve();
    void Receive();
    void Warn(const char* before, const char* after, engine::Result failure) const;

    std::atomic<bool> keepsConnected_ = false;
    // Held while the stream is read. While others wait for it, the thread stays away.
    std::mutex stream_;
    std::atomic<int> holdsWanted_ = 0;

    driverdata::LinkAccount account_;

    // For the link's thread alone. Times are real.
    engine::SocketHandle socket_ = engine::kNoSocket;
    bool isAbsenceTold_ = false;
    uint64_t receivedAt_ = 0;
    uint64_t timerAt_ = 0;
    engine::MThreadRunner thread_;
};

}  // namespace v5
