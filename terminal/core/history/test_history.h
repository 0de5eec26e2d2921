// For tests: the line files of securities, and markets that have them.
#pragma once

#include <gmock/gmock.h>

#include "common/calendar.h"
#include "terminal/core/history/bar_history.h"
#include "terminal/core/tables/test_ex_rights.h"
#include "terminal/core/tables/test_ticks.h"

namespace terminal {

// It spans 100 to each side of its close, with 100 lots and an amount of 100.
inline common::DayLineRecord LineOn(int32_t key, uint32_t close = 10000) {
    common::DayLineRecord record{};
    record.key = key;
    record.open = record.close = close;
    record.high = close + 100;
    record.low = close - 100;
    record.amount = record.volume = 100;
    return record;
}

// So many days, each so far from the next, the last one that far before the test's date.
inline std::vector<common::DayLineRecord> DaysBefore(int count, int step = 1) {
    const int32_t today = common::DayNumber(common::CalendarTimeOf(kTestDate));
    std::vector<common::DayLineRecord> days;
    for (int back = count; back > 0; --back)
        days.push_back(LineOn(common::DateOfDayNumber(today - back * step).Date8()));
    return days;
}

// In lower case, as the transcoder writes them.
inline void PutLine(int market, std::string_view code, HistoryFile line,
                    const std::vector<common::DayLineRecord>& records, std::string_view tail = {}) {
    PutFile(common::ToLower(BuildHistoryFilePath(market, code, line)),
            std::string(common::TextOf(common::ArrayBytes(records))).append(tail));
}

// One field of every bar.
template <class Records, class Field>
auto Column(const Records& records, Field field) {
    std::vector<std::decay_t<std::invoke_result_t<Field, decltype(records.front())>>> values;
    for (const auto& record : records) values.push_back(std::invoke(field, record));
    return values;
}

inline auto HasPrices(int32_t open, int32_t high, int32_t low, int32_t close) {
    return testing::ResultOf(
        [](const DayRecord& bar) {
            return std::array{bar.open, bar.high, bar.low, bar.close};
        },
        testing::ElementsAre(open, high, low, close));
}

class HistoryTest : public testing::Test {
protected:
    static constexpr StockRef kIndex{kShanghai, 0, 0};
    static constexpr StockRef kShare{kShanghai, 1, 0};

    HistoryTest() {
        MakeMainland(tables_);
        config_.maxBars = 500;
        config_.customPeriodDays = 5;
    }

    // Makes the market anew with one security, "100000", in a category that the caller may shape.
    StockRef MakeOnly(int market, int category, const std::function<void(CategoryRecord&)>& shape = {}) {
        std::vector<MadeCategory> made(std::max(category + 1, 2));
        made[category].securities = {"100000"};
        QuoteTables plain;
        MakeMarket(plain, market, made);
        QuoteTables::Categories categories;
        for (int i = 0; i < std::ssize(made); ++i) categories[i] = plain.Category(market, i);
        if (shape) shape(categories[category]);
        const auto indexes = plain.Indexes(market);
        const auto stocks = plain.Stocks(market);
        tables_.SetMarket(market, plain.Market(market), categories, {indexes.begin(), indexes.end()},
                          {stocks.begin(), stocks.end()});
        return {market, category, 0};
    }

    // The day so far; it opened at 10.10.
    Quote& Trade(StockRef stock, int32_t last, double volume, float amount) {
        Quote& quote = *tables_.ChangeQuote(stock);
        quote.open = 10100;
        quote.high = std::max(last, quote.open);
        quote.low = std::min(last, quote.open);
        quote.last = last;
        quote.volume = common::PackVolume(volume);
        quote.amount = amount;
        return quote;
    }

    Bars Build(StockRef stock, BarPeriod period = BarPeriod::kDay,
               ExRightsMode mode = ExRightsMode::kMarked) {
        return history_.BuildBarSeries({stock, period, mode});
    }

    TestRoot root_;
    Session session_;
    QuoteTables tables_;
    TradeCache trades_{session_, tables_};
    common::UserConfig config_{};
    BarHistory history_{tables_, trades_, config_};
};

}  // namespace terminal
