// The exchange's holidays, by which the driver knows its trading days. Any thread may call anything.
#pragma once

#include "PublicLibrary/DriverData/frames.h"
#include "v5source/driver/settings/options.h"

namespace v5 {

class MHolidayList {
public:
    MHolidayList(const MOptionIO& options, const driverdata::DriverHost& host);

    // Reads the file when that is due: at first, and then once on each weekday.
    void Reload();
    // By the settings no day may be one. Dates are YYYYMMDD.
    bool IsHoliday(uint32_t date) const;
    bool IsTodayHoliday() const;
};

}  // namespace v5
