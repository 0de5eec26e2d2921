// The source driver as its host sees it. Nothing here waits for the gateway.
#pragma once

#include "PublicLibrary/DriverData/feed_driver.h"
#include "v5source/driver/console.h"

namespace v5 {

class SourceDriver final : public driverdata::FeedDriver {
public:
    SourceDriver() : FeedDriver(common::kShenzhenL1Market) {}
    ~SourceDriver() override { EndDriverWork(); }

    const char* GetName() const override { return kDriverName; }
    uint32_t GetVersion() const override { return kDriverVersion; }
    void GetDriverBaseInfo(common::DriverBaseInfo& info) override;

    int32_t BeginDriverWork(const common::DriverHostBlock& host, const std::string& settingsPath) override;
    int32_t EndDriverWork() override;
    bool IsWorking() const override;

    int32_t GetMarketInfo(const common::DriverTypeRoom* room,
                          const common::DriverMarketInfoRequest* request) override;
    int32_t GetDataFrameCount(const common::DriverFrameRequest* request,
                              common::DriverFrameResult* result) override;
    int32_t GetOneDataFrame(const common::DriverFrameRequest* request,
                            common::DriverFrameResult* result) override;

    void GetDriverStatusInfo(common::DriverStatusInfo& status) const override;
    common::DriverNewStatusInfo GetNewDriverStatusInfo() const override;

private:
    std::shared_ptr<DriverWork> GetWork() const;
    std::shared_ptr<DriverWork> ExchangeWork(std::shared_ptr<DriverWork> work);
    // The answer is that for the requested table, or the refusal.
    template <class Answer>
    int32_t AnswerFrom(const common::DriverFrameRequest* request, const void* result, Answer answer) const;

    MDosCommandControl console_{host_, [this] { return GetWork(); }};
    mutable engine::MCriticalSection section_;
    // Null while there is none. A call keeps what it works with.
    std::shared_ptr<DriverWork> work_;
    // Of the latest start that succeeded.
    std::atomic<engine::MDateTime> startTime_;
};

}  // namespace v5
