// The clients that a market in driver mode 1 has beside its exchange's files.
#pragma once

#include "transcoder/market/level2/source.h"
#include "transcoder/net/upstream/upstream_client.h"

namespace transcoder {

// The client for Shanghai's Level 2.
class CShL2Client final : public UpstreamClient, public Level2Source {
public:
    CShL2Client(MarketHost& host, Level2Pushes& pushes, common::HttpInit httpInit);

    const CQuoteDriver& Quotes() const override { return *this; }
    std::shared_ptr<const Level2Set> GetLevel2() const override { return level2_->Get(); }
    int ScalePrice(int price, int position) const override { return level2_->ScalePrice(price, position); }
    bool IsActive() const override { return isStarted_; }
};

// The client for the Level-1 quotes of Shanghai or Shenzhen.
class CL1StreamClient final : public UpstreamClient {
public:
    CL1StreamClient(MarketHost& host, int market, common::HttpInit httpInit);
};

}  // namespace transcoder
