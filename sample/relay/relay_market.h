// Where the relay server has a market from. The calls are those of a feed driver, so that a driver's library
// can be one too.
#pragma once

#include <vector>

#include "common/wire/driver_interface.h"

namespace sample {

class RelayMarket {
public:
    virtual ~RelayMarket() = default;

    // False while there is nothing to serve.
    virtual bool GetMarketInfo(common::DriverMarketInfo& info,
                               std::vector<common::DriverMarketType>& types) const = 0;
    virtual int32_t GetDataFrameCount(const common::DriverFrameRequest& request,
                                      common::DriverFrameResult& result) const = 0;
    virtual int32_t GetOneDataFrame(const common::DriverFrameRequest& request,
                                    const common::DriverFrameResult& result) const = 0;
};

}  // namespace sample
