#include "transcoder/market/history/line_writers.h"

#include "transcoder/base/log.h"
#include "transcoder/market/history/lines.h"

namespace transcoder {

namespace {

struct LineKind {
    const char* folder;
    const char* extension;
    const char* title;
    int marker;
    // The number under which the trimming of a file is reported.
    int trimKind;
};

constexpr LineKind kDayLines{"day\\", ".day", "DAY LINE", 9100000, 0};
constexpr LineKind kFiveMinuteLines{"min\\", ".nmn", "5MIN LINE", 9600000, 105};
constexpr LineKind kOneMinuteLines{"1mn\\", ".1mn", "1MIN LINE", 9700000, 104};

// Writes the files of one step and counts those that fail.
class LineWriter {
public:
    // It keeps all days when their number isn't above 0.
    LineWriter(const ClosedMarket& market, const LineKind& kind, int keptDays)
        : market_(market), kind_(kind), keptDays_(keptDays), folder_(MadeFolder(), kind.extension) {}

    void Write(int position, const Lines& lines) {
        if (lines.empty()) return;
        const std::string_view code = market_.day.Snapshot(position).Code();
        LineFile file(market_.files, folder_.FileOf(code), LineFile::Access::kWriteOrCreate);
        if (file.InsertDayDataRecords(lines) &&
            (keptDays_ <= 0 || file.Keep(keptDays_ * std::ssize(lines), kind_.trimKind)))
            return;
        if (failures_++ == 0) firstFailure_ = code;
    }

    // The work calls Write.
    bool ForEach(const std::function<bool(int position)>& work) {
        const bool isWhole = market_.ForEach(
            {.marker = kind_.marker, .shows = Walk::kCodeAndCount, .title = kind_.title}, work);
        if (failures_ > 0)
            WriteLogFormat(kLogError, "[%s]市场%s写入失败[%d]只,首只[%s]", market_.names.name, kind_.title,
                           failures_, firstFailure_.c_str());
        return isWhole && failures_ == 0;
    }

private:
    std::string MadeFolder() const {
        const std::string path = market_.HistoryFolder() + kind_.folder;
        market_.MakeFolder(path);
        return path;
    }

    const ClosedMarket& market_;
    const LineKind& kind_;
    const int keptDays_;
    const SecurityFolder folder_;
    int failures_ = 0;
    std::string firstFailure_;
};

bool WriteMinuteLines(const ClosedMarket& market, const LineKind& kind, int keptDays,
                      Lines (*make)(const ClosedMarket&, int, MinuteSeries&)) {
    LineWriter writer(market, kind, keptDays);
    MinuteSeries series(market);
    return series.IsOpen() && writer.ForEach([&](int position) {
        writer.Write(position, make(market, position, series));
        return true;
    });
}

}  // namespace

bool WriteDayLines(const ClosedMarket& market, const std::atomic<bool>& isEnabled) {
    LineWriter writer(market, kDayLines, 0);
    return writer.ForEach([&](int position) {
        if (!isEnabled) return false;
        writer.Write(position, MakeDayLine(market, position));
        return true;
    });
}

bool WriteFiveMinuteLines(const ClosedMarket& market) {
    return WriteMinuteLines(market, kFiveMinuteLines, market.host.settings.FiveMinData, MakeFiveMinuteLine);
}

bool WriteOneMinuteLines(const ClosedMarket& market) {
    return WriteMinuteLines(market, kOneMinuteLines, market.host.settings.Keep1MinDays, MakeOneMinuteLine);
}

SecurityFolder DayLineFolder(const ClosedMarket& market) {
    return {market.HistoryFolder() + kDayLines.folder, kDayLines.extension};
}

}  // namespace transcoder
