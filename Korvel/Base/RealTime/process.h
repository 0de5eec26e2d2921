// The driver's work thread: it takes what the server sends in its order, decides whether the driver serves
// the host, and looks after the market's day.
#pragma once

#include "Korvel/Base/RealTime/push_modules.h"
#include "Korvel/Base/RealTime/trade.h"

namespace relay {

enum class ProcessState : uint8_t { kNoData = 0, kServing = 1, kClosing = 2, kClosed = 3, kLoading = 4 };

class CProcess {
public:
    CProcess(const DriverKind& kind, const driverdata::DriverHost& host, CDataCenter& center);
    ~CProcess() { Stop(); }

    // The folder is that of the driver's modules.
    engine::Result Start(const CBaseConfig& config, const std::string& folder);
    // The host hears no more afterwards.
    void Stop();

    // While it is not active, the host gets nothing.
    void SetActive(bool isActive);
    bool IsActive() const { return isActive_; }
    bool IsServing() const;
    ProcessState GetState() const { return state_; }
    LinkStatus GetLinkStatus() const { return comm_.GetStatus(); }
    // Of the latest load of the tables; empty before.
    engine::MDateTime GetLoadTime() const { return loadTime_; }
    // Loads all tables again, soon.
    void Reinstance() { isNewLoadWanted_ = true; }

private:
    void Run();
    void Pass();
    void StartModules();

    void Handle(const PacketHead& head, common::Bytes data);
    void HandleFrame(common::Bytes stored);
    // The frame is a part of what was stored unless that was compressed. A failure, or its size.
    engine::Result Expand(common::Bytes stored, common::Bytes& frame);
    void HandleAnswer(const common::PackedFrame& head, common::Bytes body);
    // The host gets the frame when it is compressed, else the body.
    void OnPush(uint8_t request, common::Bytes body, common::Bytes compressedFrame);
    void LogOnce(uint8_t request, const char* format);

    void BeginLink(uint32_t link);
    void LeaveServer(const std::string& reason, bool switchesServer);
    void TellHostOfEnd();

    void CheckAnswers();
    void PeriodicCheck();
    void CheckPushes();
    void CheckClose();

    const DriverKind& kind_;
    const driverdata::DriverHost& host_;
    CDataCenter& center_;
    CBaseConfig config_;
    std::string folder_;
    PacketQueue packets_;
    CBaseCommIO comm_;
    CTrade trade_;
    CAnalogUnit recorder_;
    CDelayUnit delay_;

    std::atomic<ProcessState> state_ = ProcessState::kNoData;
    std::atomic<bool> isActive_ = true;
    // False for want of the delay module.
    std::atomic<bool> mayServe_ = true;
    std::atomic<bool> hasBeenSuspended_ = false;
    std::atomic<bool> isNewLoadWanted_ = false;
    std::atomic<engine::MDateTime> loadTime_;

    // For the work thread alone. 0 without a link.
    uint32_t link_ = 0;
    // Since the registration, or since the delay module works.
    Age pushesDue_;
    bool isHostServed_ = false;
    // Real time; 0 when none is due.
    uint64_t retryAt_ = 0;
    // The clock's pace.
    uint64_t checkAt_ = 0;
    uint64_t closePassAt_ = 0;
    int closePasses_ = 0;
    std::array<bool, 256> isLogged_{};
    std::array<uint8_t, common::kFrameBufferSize> expansion_;
    engine::MThreadRunner thread_;
};

}  // namespace relay
