#include "sample/data_root/hk_past.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "common/datatree/file_names.h"
#include "common/datatree/history_files.h"
#include "common/datatree/name_table.h"
#include "common/packed_date.h"
#include "sample/data_root/past.h"
#include "sample/day/failure.h"
#include "sample/day/hk_day.h"

namespace sample {
namespace {

using common::DayLineRecord;
using Line = std::vector<DayLineRecord>;

constexpr int kDays = 365;
constexpr int kDaysOfBars = 31;
constexpr int kBarMinutes = 5;
constexpr double kBarMove = 0.002;
// About what the made day trades of each security.
constexpr double kDollarsOfBar = 6e5;
// A bar counts its amount in hundreds, a day in thousands.
constexpr int kBarsAmount = 100;
constexpr int kDaysAmount = 1000;

// Ends at the value, and takes it back to its start.
DayLineRecord TradeBack(const HkSecurity& security, std::mt19937& random, double& value) {
    const double end = value;
    value *= std::exp(std::normal_distribution(0.0, kBarMove)(random));
    const double reach = std::uniform_real_distribution(0.0, kBarMove)(random);
    const double dollars = kDollarsOfBar * std::uniform_real_distribution(0.3, 1.7)(random);
    DayLineRecord bar{};
    bar.open = security.RoundPrice(value);
    bar.close = security.RoundPrice(end);
    bar.high = security.RoundPrice(std::max(value, end) * (1 + reach));
    bar.low = security.RoundPrice(std::min(value, end) * (1 - reach));
    bar.volume = 1 + static_cast<uint32_t>(dollars / (end / kYuan) / kHkLot);
    const double average = (bar.open + bar.close) / 2.0;
    bar.amount = static_cast<uint32_t>(std::lround(bar.volume * kHkLot * (average / kYuan) / kBarsAmount));
    return bar;
}

// The bars of a day, its last one first.
DayLineRecord DayOf(int date, const Line& bars) {
    DayLineRecord day = bars.front();
    day.key = date;
    day.open = bars.back().open;
    day.volume = 0;
    int64_t amount = 0;
    for (const DayLineRecord& bar : bars) {
        day.high = std::max<uint32_t>(day.high, bar.high);
        day.low = std::min<uint32_t>(day.low, bar.low);
        day.volume += bar.volume;
        amount += bar.amount;
    }
    day.amount = static_cast<uint32_t>(amount / (kDaysAmount / kBarsAmount));
    return day;
}

struct Past {
    Line days;
    Line bars;
};

Past MakePast(const HkSecurity& security, int32_t firstDay, std::mt19937& random) {
    Past past;
    double value = security.prevClose;
    for (int32_t number = firstDay - 1; number >= firstDay - kDays; --number) {
        if (common::WeekDay(number) % 6 == 0) continue;
        const int date = common::DateOfDayNumber(number).Date8();
        Line bars;
        for (int trend = common::TrendCount(kHkHours) - 1; trend > 0; trend -= kBarMinutes) {
            const uint16_t end = common::TrendIndexToMinute(static_cast<uint16_t>(trend), kHkHours);
            bars.push_back(TradeBack(security, random, value));
            bars.back().key = static_cast<int32_t>(common::PackDateTime(date, common::MinutesToHhmm(end)));
        }
        past.days.push_back(DayOf(date, bars));
        if (number >= firstDay - kDaysOfBars) past.bars.insert(past.bars.end(), bars.begin(), bars.end());
    }
    std::ranges::reverse(past.days);
    std::ranges::reverse(past.bars);
    return past;
}

// An index has traded what all shares have.
void SumShares(const HkListing& listing, Line Past::*line, std::vector<Past>& pasts) {
    for (size_t at = 0; at < (pasts.front().*line).size(); ++at) {
        DayLineRecord sum{};
        for (size_t i = 0; i < listing.size(); ++i) {
            if (!listing[i].IsShare()) continue;
            sum.volume += (pasts[i].*line)[at].volume;
            sum.amount += (pasts[i].*line)[at].amount;
        }
        for (size_t i = 0; i < listing.size(); ++i) {
            if (!listing[i].IsIndex()) continue;
            (pasts[i].*line)[at].volume = sum.volume;
            (pasts[i].*line)[at].amount = sum.amount;
        }
    }
}

common::NameRecord NameOf(const HkSecurity& security) {
    common::NameRecord record{};
    record.kind = common::KindByte(kHongKong, security.category);
    common::SetText(record.code, security.code);
    std::ranges::fill(record.name, ' ');
    std::ranges::copy(security.name, record.name);
    return record;
}

}  // namespace

void WriteHkPast(const HkListing& listing, int firstDay) {
    const int32_t first = common::DayNumber(common::CalendarTimeOf(firstDay));
    std::mt19937 random(firstDay);
    std::vector<Past> pasts;
    for (const HkSecurity& security : listing) pasts.push_back(MakePast(security, first, random));
    for (Line Past::*line : {&Past::days, &Past::bars}) SumShares(listing, line, pasts);

    std::string lastDays;
    std::string names;
    for (size_t i = 0; i < listing.size(); ++i) {
        const HkSecurity& security = listing[i];
        const auto& [days, bars] = pasts[i];
        for (const auto& [files, line] :
             {std::pair(common::kDayLineFiles, &days), {common::kFiveMinuteLineFiles, &bars}})
            WriteWhole(common::SecurityFilePath(files, kHongKong, security.code),
                       common::TextOf(common::ArrayBytes(*line)));
        if (lastDays.empty())
            lastDays = common::RecordText(common::CdptbpHead{{days.back().key, days.back().key}});
        names += common::RecordText(NameOf(security));
        if (!security.IsIndex()) lastDays += common::RecordText(LastDaysOf(security.code, days, kHkLot));
    }
    WriteWhole(common::MarketFilePath(common::kHistoryTree, kHongKong, common::kCdptbpFileName), lastDays);
    WriteWhole(common::MarketFilePath(common::kHistoryTree, kHongKong, "nametbl"), names);
}

}  // namespace sample
