// A Level-2 source as the terminals' data service sees it. All operations are for any thread.
//
// A source that logs in again may give its securities other places. The set has them a moment before the
// quotes: a slot tells whose it is.
#pragma once

#include <memory>

#include "transcoder/market/level2/containers.h"
#include "transcoder/market/source/quote_driver.h"

namespace transcoder {

class Level2Source {
public:
    virtual ~Level2Source() = default;

    virtual const CQuoteDriver& Quotes() const = 0;
    // Never null. A security's slot has its place in the quotes.
    virtual std::shared_ptr<const Level2Set> GetLevel2() const = 0;
    // A price in the feed's unit, as the rankings and cancellations have it, in that of the quotes. Without
    // such a position it stays as it is.
    virtual int ScalePrice(int price, int position) const = 0;
    // From Start or Activate to Stop or Suspend.
    virtual bool IsActive() const = 0;
};

}  // namespace transcoder
