// The driver's link to one relay server after the other: its thread connects, cuts what comes into frames and
// keeps the link alive.
#pragma once

#include <atomic>
#include <mutex>

#include "Korvel/Base/RealTime/config.h"
#include "Korvel/Base/RealTime/packet_queue.h"
#include "PublicLibrary/DriverData/driver_host.h"
#include "PublicLibrary/DriverData/link_account.h"
#include "PublicLibrary/EngineLib/UnitCode/socket.h"
#include "PublicLibrary/EngineLib/UnitCode/thread.h"

namespace relay {

struct LinkStatus : driverdata::LinkTimes {
    // The server's address, also of one that is being tried.
    std::string server;
    // Of what is received, cut to what a status record holds.
    uint16_t kilobytesPerSecond = 0;
};

class CBaseCommIO {
public:
    CBaseCommIO(const driverdata::DriverHost& host, PacketQueue& packets) : host_(host), packets_(packets) {}
    ~CBaseCommIO() { Stop(); }

    // Says what is missing in the settings, and connects to nobody then.
    engine::Result Start(const CBaseConfig& config);
    void Stop();

    // The sequence number of the request, or a failure. Nothing is sent when the link is no more.
    engine::Result SendRequest(uint32_t link, uint8_t mainRequest, uint8_t subRequest, common::Bytes body);
    // The same server is tried again unless it is to be switched. Does not wait for the end.
    void Disconnect(uint32_t link, const std::string& reason, bool switchesServer);

    // The market came over this link, so its server is sound.
    void ConfirmLink(uint32_t link);

    LinkStatus GetStatus() const;

private:
    void Run();
    engine::SocketHandle Connect(const ServerAddress& server) const;
    void BeginLink(engine::SocketHandle socket);
    void EndLink();
    // Whether what the link does goes into the log: not while server after server fails again.
    bool IsTold() const { return emptyLinks_ <= config_.servers.size(); }
    void LogConnected() const;
    int PauseBehindLink() const;
    // Gives the reason for which the link has to end; empty when the driver stops.
    std::string Receive(engine::SocketHandle socket);
    std::string TakeFrames();
    std::string FindOrder();
    void KeepAlive();

    const driverdata::DriverHost& host_;
    PacketQueue& packets_;
    CBaseConfig config_;

    driverdata::LinkAccount account_;
    // How many links, the present one among them, brought no market since the last one that did.
    std::atomic<size_t> emptyLinks_ = 0;

    // Guards all below it.
    mutable std::mutex mutex_;
    engine::SocketHandle socket_ = engine::kNoSocket;
    uint32_t link_ = 0;
    uint16_t sequence_ = 0;
    uint64_t sentAt_ = 0;
    // Why the work thread wants the link to end.
    std::string order_;
    size_t server_ = 0;
    bool switchesServer_ = true;
    uint32_t bytesPerSecond_ = 0;

    // For the link's thread alone.
    std::vector<uint8_t> received_;
    size_t receivedSize_ = 0;
    uint64_t receivedAt_ = 0;
    engine::MRateMeter rate_;
    engine::MThreadRunner thread_;
};

}  // namespace relay
