// For tests: a share and an index with a year of made days, and the sample's indicator parameters.
#pragma once

#include <cstring>

#include "terminal/charts/chart/chart.h"
#include "terminal/core/history/test_history.h"
#include "terminal/core/test_terminal.h"

namespace terminal {

// Prices run in waves around 10 yuan; more is traded where they move.
inline std::vector<common::DayLineRecord> MadeDays(int count) {
    std::vector<common::DayLineRecord> days = DaysBefore(count);
    const auto closeOf = [](int day) {
        return static_cast<uint32_t>(10'000 + 1500 * std::sin(day / 19.0) + 400 * std::sin(day / 3.1) +
                                     120 * std::sin(day * 1.7));
    };
    for (int i = 0; i < count; ++i) {
        common::DayLineRecord& day = days[i];
        day.open = closeOf(i - 1);
        day.close = closeOf(i);
        day.high = std::max(day.open, day.close) + 40 + i * 37 % 90;
        day.low = std::min(day.open, day.close) - 40 - i * 53 % 90;
        day.volume = 20'000 + 90 * (day.high - day.low) + i * 7919 % 9000;
        day.amount = static_cast<float>(day.volume * 100.0 * day.close / 1e6);
    }
    return days;
}

// As a new user has it.
inline common::UserConfig SampleConfig() {
    const std::string image = ReadWhole(SAMPLE_ROOT "/SYSCFG/CFG/RUKD/RUKDCFG4.DFT");
    common::UserConfig config;
    std::memcpy(&config, image.data(), std::min(image.size(), sizeof(config)));
    return config;
}

class ChartTest : public TerminalTest {
protected:
    ChartTest() { config = SampleConfig(); }

    void PutDays(StockRef stock, const std::vector<common::DayLineRecord>& days) {
        PutLine(stock.market, tables.QuoteOf(stock).code, HistoryFile::kDays, days);
    }

    void Show(StockRef stock, const ChartChoice& choice = {}) {
        shown = stock;
        chosen = choice;
        Pass(Due::kAll);
    }
    void Pass(Due due = Due::kChanges) {
        chart.Draw(due, shown, chosen);
        tables.EndPass();
    }

    // What is looked for gets a colour that nothing else has.
    void Highlight(Colour colour) { config.colours[static_cast<int>(colour)] = kHighlight; }
    // The first and the last row of the area that have it; -1 when none does.
    std::pair<int, int> HighlightedRows(const Rect& area) {
        std::pair rows(-1, -1);
        for (int y = area.top; y <= area.bottom; ++y)
            for (int x = area.left; x <= area.right; ++x)
                if (screen.GetPicture().GetPixel({x, y}) == kHighlight)
                    rows = {rows.first < 0 ? y : rows.first, y};
        return rows;
    }
    static constexpr int kHighlight = platform::kBrown;

    Chart chart{terminal};
    StockRef shown;
    ChartChoice chosen;
};

}  // namespace terminal
