// A relay driver as its host sees it: what the exported functions do. Any thread may call anything. Nothing
// here waits for the server; only EndDriverWork waits, for the driver's own threads.
#pragma once

#include "Korvel/Base/RealTime/console.h"
#include "Korvel/Base/RealTime/process.h"

namespace relay {

class CGlobal {
public:
    explicit CGlobal(const DriverKind& kind);

    void GetDriverBaseInfo(common::DriverBaseInfo& info);
    // The settings' path names the driver's folder too. Work for an earlier host ends.
    int32_t BeginDriverWork(const common::DriverHostBlock& host, const std::string& settingsPath);
    int32_t EndDriverWork();
    void SetActive(bool isActive) { process_.SetActive(isActive); }
    bool IsActive() const { return isStarted_ && process_.IsActive(); }
    bool IsWorking() const { return isStarted_ && process_.IsServing(); }

    // Each gives -1 before the start.
    int32_t GetMarketInfo(const common::DriverTypeRoom* room, const common::DriverMarketInfoRequest* request);
    int32_t GetDataFrameCount(const common::DriverFrameRequest* request, common::DriverFrameResult* result);
    int32_t GetOneDataFrame(const common::DriverFrameRequest* request, common::DriverFrameResult* result);

    void GetDriverStatusInfo(common::DriverStatusInfo& status) const;
    common::DriverNewStatusInfo GetNewDriverStatusInfo() const;
    bool MaySendTo(const common::DriverClientInfo& client, uint8_t mainRequest, uint8_t subRequest) const;

    const driverdata::DriverHost& GetHost() const { return host_; }

private:
    // Null with a refusal, which is logged and put into the result.
    const driverdata::FrameSource* FindSource(const common::DriverFrameRequest* request, const void* result,
                                              const char* caller, int32_t& refusal) const;
    engine::Result StartUnits(const std::string& settingsPath);

    const DriverKind& kind_;
    driverdata::DriverHost host_;
    engine::MMemoryStat memory_;
    CDataCenter center_;
    CProcess process_;
    CCommandConsole console_;
    std::atomic<bool> isStarted_ = false;
    std::atomic<engine::MDateTime> startTime_;
    // The quarter of a minute in which a question was refused last.
    std::atomic<int64_t> refusedAt_ = 0;
};

}  // namespace relay
