#include "transcoder/market/history/unworked_day.h"

#include "common/datatree/now_record.h"
#include "common/text.h"
#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "transcoder/market/day/holidays.h"
#include "transcoder/market/files/file_failures.h"

namespace transcoder {

namespace {

int ReadMark(const MarketContext& context) {
    std::string mark;
    platform::ReadFile(context.HistoryPath(kDayMark), mark);
    return common::ParseInt(mark);
}

int DateOfFiles(const MarketContext& context) {
    return ReadDateOfFiles(context.host.settings, context.market);
}

bool IsTradingDay(const MarketContext& context, int date) {
    const common::CalendarTime day = common::CalendarTimeOf(date);
    return common::DateOfDayNumber(common::DayNumber(day)).Date8() == date &&
           !IsMarketHoliday(context.host.settings.DATA, context.market, day);
}

// Whether there is a record in the file, from its start and so far apart, that tells of trades. True too for
// a file that can't be read.
template <class Record, class Tells>
bool HasRecord(const std::string& path, int64_t distance, Tells tells) {
    MFile file;
    Result result = file.Open(path, kFileRead | kFileShared);
    Record record;
    for (int64_t offset = 0; !Failed(result); offset += distance) {
        result = file.ReadAt(offset, &record, sizeof(record));
        if (!Failed(result) && tells(record)) return true;
    }
    return result != platform::kNotFound && result != platform::kIncomplete;
}

// Both of the market's folders are on one server.
template <class Ask>
auto AskFiles(const MarketContext& context, Ask ask) {
    return platform::AskServer(context.HistoryFolder(), ask);
}

}  // namespace

std::string DayMarkText(int date) { return std::to_string(date) + "\r\n"; }

std::optional<UnworkedDay> FindUnworkedDay(const MarketContext& context) {
    return AskFiles(context, [&]() -> UnworkedDay {
        const int today = platform::WallTime().Date8();
        const int date = DateOfFiles(context);
        const int mark = ReadMark(context);
        // A mark that lies ahead is damaged too.
        if (date == 0 || date == today || (date <= mark && mark <= today) || !HasTrades(context)) return {};
        return {date, date < today && IsTradingDay(context, date)};
    });
}

std::optional<bool> IsUnworked(const MarketContext& context, int date) {
    return AskFiles(context, [&] { return DateOfFiles(context) <= date && ReadMark(context) != date; });
}

bool HasTrades(const MarketContext& context) {
    // Either file may be empty behind a full disk.
    return HasRecord<common::NowRecord>(context.files.PathOf(RealtimeFile::kNow), sizeof(common::NowRecord),
                                        [](const auto& quote) { return quote.volume != 0; }) ||
           HasRecord<common::TickBlockHead>(context.files.PathOf(RealtimeFile::kTick),
                                            common::RealtimeLayout::TickOffset(common::kTicksPerBlock),
                                            [](const auto& block) { return block.count != 0; });
}

bool MarkSession(const MarketContext& context, SessionKind kind) {
    const int date = context.clock.Date();
    const std::string path = context.HistoryPath(kDayMark);
    const auto mark = [&] {
        if (kind == SessionKind::kTest) return platform::ReplaceFile(path, DayMarkText(date));
        return ReadMark(context) == date ? platform::DeleteFile(path) : common::kSuccess;
    };
    const std::optional<Result> result = AskFiles(context, mark);
    return result && CheckFile(context.market, "写", path, *result);
}

}  // namespace transcoder
