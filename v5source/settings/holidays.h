// The exchange's holidays, by which the driver knows its trading days: weekends, and the days of a file. The
// host gets them as a table of ten days from today on. Any thread may call anything.
#pragma once

#include <atomic>
#include <set>

#include "PublicLibrary/DriverData/frames.h"
#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "common/wire/driver_records.h"
#include "v5source/settings/options.h"

namespace v5 {

class MHolidayList final : public driverdata::FrameSource {
public:
    // Both must outlive it.
    MHolidayList(const MOptionIO& options, const driverdata::DriverHost& host)
        : options_(options), host_(host) {}

    // Reads the file when that is due: at first, and then once on each weekday.
    void Reload();
    // By the settings no day may be one. Dates are YYYYMMDD.
    bool IsHoliday(uint32_t date) const { return !options_.testFlag && IsClosed(date); }
    bool IsTodayHoliday() const;

    // The table tells of holidays whatever the settings say, but isn't offered when no day may be one.
    bool IsOffered() const override { return !options_.testFlag; }
    bool IsOneFrame() const override { return true; }
    size_t RecordSize() const override { return sizeof(common::HolidayRecord); }
    size_t GetCount() const override;
    size_t CopyRecords(size_t first, common::MutableBytes out) const override;

private:
    bool IsClosed(uint32_t date) const;
    bool Load();

    const MOptionIO& options_;
    const driverdata::DriverHost& host_;
    // YYYYMMDD, 0 before the first one.
    std::atomic<uint32_t> lastReload_ = 0;
    mutable engine::MCriticalSection section_;
    std::set<uint32_t> days_;
};

}  // namespace v5
