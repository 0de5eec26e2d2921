// The market as a whole: its date and time, state, trading periods and categories of securities. Any thread
// may call anything.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "common/calendar.h"
#include "common/wire/driver_interface.h"

namespace driverdata {

class MMarketInfo {
public:
    // False, with nothing changed, unless the information counts as many categories as there are, and no more
    // periods than it holds.
    bool Set(const common::DriverMarketInfo& info, std::span<const common::DriverMarketType> types);
    void SetState(uint8_t state);
    // HHMMSS
    void SetMarketTime(uint32_t time);
    // False for a time that isn't later than the present one.
    bool AdvanceMarketTime(uint32_t time);

    common::DriverMarketInfo GetBlock() const;
    uint32_t GetMarketTime() const { return GetBlock().time; }
    // By the number that name codes carry.
    std::optional<common::DriverMarketType> GetCategory(size_t number) const;

    // What GetMarketInfo answers while the driver serves: the number of categories, or -1 without the room
    // for them; the information itself is then there all the same. Its size is that for which the driver's
    // hosts have room.
    int32_t CopyForHost(const common::DriverTypeRoom& room, const common::DriverMarketInfoRequest& request,
                        size_t infoSize = sizeof(common::DriverMarketInfo)) const;

    // The clock's time at the market.
    common::CalendarTime GetMarketNow() const;
    // From 16 minutes before the first period on, and a minute around each one. Never without a date.
    bool IsTradingTime() const;

private:
    mutable engine::MCriticalSection section_;
    common::DriverMarketInfo info_{};
    std::vector<common::DriverMarketType> types_;
};

}  // namespace driverdata
