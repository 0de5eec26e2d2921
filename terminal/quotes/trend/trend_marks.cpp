#include "terminal/quotes/trend/trend_marks.h"

#include "terminal/core/base/read_watch.h"
#include "terminal/core/terminal.h"
#include "terminal/info/viewer/info_marks.h"

namespace terminal {
namespace {

// Above the middle of the price area.
constexpr int kDiamondRise = 3;

}  // namespace

void TrendMarks::CountInfoMarks(const Terminal& terminal, const TrendSeries& series) {
    const auto read = [&] {
        return ReadInfoMarks(terminal.session, terminal.tables, series.Stock(), InfoMarks::kRecent);
    };
    const auto marks = IfAllWasRead(read);
    if (!marks) return;
    hasAny_ = !marks->empty();
    byPoint_.clear();
    const int end = series.DayCount() * series.PointsOfDay();
    for (const common::MessageIndexItem& mark : *marks) {
        if (mark.date == 0 || mark.date != static_cast<uint32_t>(series.LastDate())) continue;
        int point = end - series.PointsOfDay();
        while (point < end && common::MinutesToHhmm(series.ClockAt(point)) < mark.time / 100) ++point;
        if (point < end) byPoint_.try_emplace(point, mark);
    }
}

const common::MessageIndexItem* TrendMarks::At(int point) const {
    const auto found = byPoint_.find(point);
    return found != byPoint_.end() ? &found->second : nullptr;
}

void TrendMarks::DrawInfoMarkDiamonds(Painter& paint, const TrendScale& scale) const {
    const TrendLayout& layout = scale.Layout();
    const int y = layout.frame.top + layout.priceRows.Span() / 2 - kDiamondRise;
    for (const auto& [point, mark] : byPoint_)
        if (point >= scale.First() && point <= scale.Series().Last())
            paint.DrawDiamond({scale.X(point), y},
                              ProviderOf(mark) == 0 ? kServiceMarkColour : kProviderMarkColour);
}

}  // namespace terminal
