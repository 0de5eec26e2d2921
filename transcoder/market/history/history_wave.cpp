#include "transcoder/market/history/history_wave.h"

#include <algorithm>
#include <cmath>

#include "common/volume.h"
#include "transcoder/market/history/ex_rights.h"
#include "transcoder/market/history/line_file.h"
#include "transcoder/market/history/line_writers.h"

namespace transcoder {

using common::HisStatRecord;

namespace {

constexpr int kReturns = 30;
constexpr double kTradingDaysPerYear = 250;
// The number under which the write is reported.
constexpr int kWaveWrite = 20;

// The days around the returns, oldest first, without the last of the line; none when it is too short.
Lines ReadDayWindow(LineFile file) {
    Lines days = file.ReadLast(kReturns + 2);
    if (days.size() < kReturns + 2) return {};
    days.pop_back();
    return days;
}

int32_t HistoryVolatility(const Lines& days) {
    if (std::ranges::any_of(days, [](const DayLineRecord& day) { return day.close == 0; }))
        return HisStatRecord::kUnknown;
    double sum = 0;
    double squares = 0;
    for (int i = 0; i < kReturns; ++i) {
        const double change = std::log(days[i + 1].close / 1000.0) - std::log(days[i].close / 1000.0);
        sum += change;
        squares += change * change;
    }
    // Rounding can bring it below 0.
    const double deviations = std::max(squares - sum * sum / kReturns, 0.0);
    const double percent = std::sqrt(deviations * (kTradingDaysPerYear / (kReturns - 1))) * 100;
    return common::WholeSigned(percent * 10000);
}

int32_t ComputeHistoryWave(const ClosedMarket& market, const platform::Path& line,
                           const platform::Path& events) {
    Lines days = ReadDayWindow({market.files, line, LineFile::Access::kRead});
    if (days.empty()) return HisStatRecord::kUnknown;
    const std::vector<common::WeightRecord> weights = ReadWeightRecords(events, market.market);
    for (DayLineRecord& day : days) ApplyExRights(day, weights);
    return HistoryVolatility(days);
}

}  // namespace

bool WriteHistoryWave(const ClosedMarket& market) {
    if (!market.MakeFolder(market.HistoryFolder())) return false;
    const SecurityFolder lines = DayLineFolder(market);
    const SecurityFolder weights(market.HistoryFolder() + common::kExRightsFiles.folder,
                                 common::kExRightsFiles.extension);
    std::string content(common::RecordText(common::HisStatHead{market.day.date, 0}));
    const auto add = [&](int position) {
        const std::string_view code = market.day.Snapshot(position).Code();
        HisStatRecord record{};
        code.copy(record.code, sizeof(record.code));
        record.wave = ComputeHistoryWave(market, lines.FileOf(code), weights.FileOf(code));
        content += common::RecordText(record);
        return true;
    };
    return market.ForEach({.marker = 9800000, .shows = Walk::kCodeAndCount, .title = "History Wave Data"},
                          add) &&
           market.Replace(market.HistoryPath("hisstat"), content, kWaveWrite);
}

}  // namespace transcoder
