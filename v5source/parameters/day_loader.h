// Loads a trading day from the exchange's parameter files, which come before it begins. One thread uses it.
#pragma once

#include <memory>

#include "v5source/parameters/new_day.h"
#include "v5source/store/b_to_h_shares.h"
#include "v5source/store/market_opening.h"
#include "v5source/store/market_store.h"

namespace v5 {

class DayLoader {
public:
    // All must outlive it.
    DayLoader(const MOptionIO& options, const MHolidayList& holidays, const driverdata::DriverHost& host)
        : options_(options), holidays_(holidays), host_(host), bToH_(options, host) {}

    // Null when the day can't be loaded, which is logged. Within one date the marks of securities carry over
    // from the day before, where there is one.
    std::shared_ptr<DayTables> Load(const DayTables* before);
    // Puts the exchange's closing prices into the present day, once. False while their file isn't there.
    bool ApplyClosingPrices(MProcessIO& store);
    // To be scanned while the day lasts.
    BToHShares& GetBToHShares() { return bToH_; }

private:
    void AddBToHShares(NewDay& day);
    void AddDelisted(NewDay& day) const;

    const MOptionIO& options_;
    const MHolidayList& holidays_;
    const driverdata::DriverHost& host_;
    PriceLimits limits_;
    BToHShares bToH_;
};

}  // namespace v5
