// A feed driver as its host sees it: what the functions that every driver exports do. library_main.cpp has
// them, over the one driver of its library. Any thread may call anything.
#pragma once

#include <string>

#include "PublicLibrary/DriverData/driver_host.h"

namespace driverdata {

// The version x 100 above 16 bits of the build, as operators read it.
std::string VersionText(uint32_t version);

class FeedDriver {
public:
    explicit FeedDriver(uint8_t market) : host_(market) {}
    virtual ~FeedDriver() = default;

    // The driver of the library that is being built, which defines this function.
    static FeedDriver& Get();

    virtual const char* GetName() const = 0;
    virtual uint32_t GetVersion() const = 0;
    virtual void GetDriverBaseInfo(common::DriverBaseInfo& info) = 0;

    // The settings' path names the driver's folder too. Work for an earlier host ends.
    virtual int32_t BeginDriverWork(const common::DriverHostBlock& host, const std::string& settingsPath) = 0;
    // Waits for the driver's own threads: then the host hears no more.
    virtual int32_t EndDriverWork() = 0;
    virtual bool IsWorking() const = 0;

    // Each gives -1 before the start. The host's pointers come as they are.
    virtual int32_t GetMarketInfo(const common::DriverTypeRoom* room,
                                  const common::DriverMarketInfoRequest* request) = 0;
    virtual int32_t GetDataFrameCount(const common::DriverFrameRequest* request,
                                      common::DriverFrameResult* result) = 0;
    virtual int32_t GetOneDataFrame(const common::DriverFrameRequest* request,
                                    common::DriverFrameResult* result) = 0;

    virtual void GetDriverStatusInfo(common::DriverStatusInfo& status) const = 0;
    virtual common::DriverNewStatusInfo GetNewDriverStatusInfo() const = 0;

    const DriverHost& GetHost() const { return host_; }

protected:
    DriverHost host_;
};

}  // namespace driverdata
