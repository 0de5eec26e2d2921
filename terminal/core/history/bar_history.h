// Builds a security's series of bars from its history files and its live quote. The days and events of the
// last security and of the last reference security are kept, so that a new quote opens no file for the
// periods of a day and longer. A change of the user's settings takes effect by itself.
#pragma once

#include "terminal/core/history/adjustment.h"
#include "terminal/core/history/averages.h"
#include "terminal/core/tables/trade_cache.h"

namespace terminal {

struct BarRequest {
    StockRef stock;
    BarPeriod period = BarPeriod::kDay;
    // Not for minute bars. The days of a repurchase are never adjusted; there a mode from 1 to 5 chooses
    // those of one weekday, from Monday to Friday.
    ExRightsMode mode = ExRightsMode::kMarked;
    // YYYYMMDD, for ExRightsMode::kAtDate.
    int32_t referenceDate = 0;
    VolumeMode volumeMode = VolumeMode::kVolume;
    // For a small chart: a third of the days, half of the minute bars. What is kept stays.
    bool isReduced = false;
};

class BarHistory {
public:
    BarHistory(const QuoteTables& tables, TradeCache& trades, const common::UserConfig& config)
        : tables_(tables), trades_(trades), config_(config) {}

    // With their averages. Without files there are today's only; none for an absent security or an unknown
    // period. The trade cache may hold the security afterwards.
    Bars BuildBarSeries(const BarRequest& request) { return Build(request, own_); }

    // Gives each bar the close that the requested series has at its date, else that of the bar before it.
    // False, and the bars stay, when that series is empty.
    bool LoadBarSeries(const BarRequest& reference, Bars& bars);

private:
    struct History {
        struct Key {
            StockRef stock;
            int32_t tradingDate = 0;
            int dayCount = 0;
            bool operator==(const Key&) const = default;
        };

        std::optional<Key> key;
        DayRecords days;
        std::vector<ExRightsEvent> allEvents;
        std::vector<ExRightsEvent> effectiveEvents;
    };

    Bars Build(const BarRequest& request, History& kept);
    Bars BuildDayBars(const BarRequest& request, History& history) const;
    void Read(const BarRequest& request, History& history) const;
    // With today.
    int MostDays(BarPeriod period) const;

    const QuoteTables& tables_;
    TradeCache& trades_;
    const common::UserConfig& config_;
    History own_;
    History reference_;
};

}  // namespace terminal
