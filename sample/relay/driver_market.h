// A market whose quotes come from a feed driver's library: its tables and pushes are passed on as they are.
#pragma once

#include "platform/libraries.h"
#include "sample/relay/relay_market.h"

namespace sample {

class DriverMarket final : public RelayMarket {
public:
    // Throws without the library or a function that it needs.
    explicit DriverMarket(const std::string& library);
    // While one lives, the driver works for the host. A failure to begin is thrown.
    class Work {
    public:
        Work(const DriverMarket& market, const common::DriverHostBlock& host);
        ~Work() { market_.driver_.EndDriverWork(); }
        Work(const Work&) = delete;
        Work& operator=(const Work&) = delete;

    private:
        const DriverMarket& market_;
    };

    // A line for the driver's console, which answers through the functions of its host.
    void RunCommand(std::string_view line) const;

    bool GetMarketInfo(common::DriverMarketInfo& info,
                       std::vector<common::DriverMarketType>& types) const override;
    int32_t GetDataFrameCount(const common::DriverFrameRequest& request,
                              common::DriverFrameResult& result) const override {
        return driver_.GetDataFrameCount(&request, &result);
    }
    int32_t GetOneDataFrame(const common::DriverFrameRequest& request,
                            const common::DriverFrameResult& result) const override {
        common::DriverFrameResult room = result;
        return driver_.GetOneDataFrame(&request, &room);
    }

private:
    platform::Library library_;
    common::DriverFunctions driver_{};
};

}  // namespace sample
