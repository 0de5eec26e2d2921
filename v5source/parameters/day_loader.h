// Loads a trading day from the exchange's parameter files, which come before it begins.
#pragma once

#include <memory>

#include "v5source/store/market_opening.h"
#include "v5source/store/market_store.h"

namespace v5 {

class DayLoader {
public:
    DayLoader(const MOptionIO& options, const MHolidayList& holidays, const driverdata::DriverHost& host);

    // Null when the day can't be loaded, which is logged. Within one date the extended codes carry over from
    // the day before, where there is one.
    std::shared_ptr<DayTables> Load(const DayTables* before);
    // Puts the exchange's closing prices into the present day, once. False while their file isn't there.
    bool ApplyClosingPrices(MProcessIO& store);
};

}  // namespace v5
