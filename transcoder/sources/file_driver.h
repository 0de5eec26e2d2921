// A stand-in for a base driver that doesn't come: the securities that its market had at the latest opening,
// without quotes. It has no thread, and the thread of any market may start and stop it.
#pragma once

#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

class FileDrv : public CQuoteDriver {
public:
    // Shanghai or Shenzhen.
    FileDrv(MarketHost& host, int market);

    // No other market may take its table.
    int GetMarket() const { return market_; }

    // Reads the name table. False, and all stays as it was, when that is missing, empty or not the market's,
    // or the market has not loaded its categories.
    bool Start() override;
    bool Stop() override;

private:
    const int market_;
};

}  // namespace transcoder
