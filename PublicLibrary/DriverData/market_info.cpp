#include "PublicLibrary/DriverData/market_info.h"

#include <algorithm>
#include <cstring>

#include "platform/clock.h"

namespace driverdata {

using common::DriverMarketInfo;
using common::DriverMarketType;
using common::TradingPeriod;
using engine::MLocalSection;

bool MMarketInfo::Set(const DriverMarketInfo& info, std::span<const DriverMarketType> types) {
    if (info.typeCount != types.size() || info.periodCount > std::size(info.periods)) return false;
    const MLocalSection hold(&section_);
    info_ = info;
    types_.assign(types.begin(), types.end());
    return true;
}

void MMarketInfo::SetState(uint8_t state) {
    const MLocalSection hold(&section_);
    info_.state = state;
}

void MMarketInfo::SetMarketTime(uint32_t time) {
    const MLocalSection hold(&section_);
    info_.time = time;
}

bool MMarketInfo::AdvanceMarketTime(uint32_t time) {
    const MLocalSection hold(&section_);
    if (time <= info_.time) return false;
    info_.time = time;
    return true;
}

DriverMarketInfo MMarketInfo::GetBlock() const {
    const MLocalSection hold(&section_);
    return info_;
}

std::optional<DriverMarketType> MMarketInfo::GetCategory(size_t number) const {
    const MLocalSection hold(&section_);
    if (number >= types_.size()) return std::nullopt;
    return types_[number];
}

int32_t MMarketInfo::CopyForHost(const common::DriverTypeRoom& room,
                                 const common::DriverMarketInfoRequest& request, size_t infoSize) const {
    const MLocalSection hold(&section_);
    std::memcpy(request.info, &info_, infoSize);
    if (room.types < types_.size()) return -1;
    std::ranges::copy(types_, request.types);
    return static_cast<int32_t>(types_.size());
}

common::CalendarTime MMarketInfo::GetMarketNow() const {
    constexpr int kChinaZone = 8, kHourSeconds = 3600;
    return common::TimeOfSeconds(platform::WallSeconds() + (GetBlock().timeZone - kChinaZone) * kHourSeconds);
}

bool MMarketInfo::IsTradingTime() const {
    constexpr int kEarlyMinutes = 16, kMargin = 1;
    const DriverMarketInfo info = GetBlock();
    if (info.date == 0 || info.periodCount == 0) return false;
    const int now = GetMarketNow().MinuteOfDay();
    int open = INT16_MAX;
    for (const TradingPeriod period : std::span(info.periods, info.periodCount)) {
        if (now >= period.start - kMargin && now <= period.end + kMargin) return true;
        open = std::min<int>(open, period.start);
    }
    return now >= open - kEarlyMinutes && now <= open;
}

}  // namespace driverdata
