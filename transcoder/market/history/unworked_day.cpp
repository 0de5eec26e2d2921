#include "transcoder/market/history/unworked_day.h"

#include <algorithm>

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

// Also when they can't be read.
bool HasTrades(const MarketContext& context) {
    std::string quotes;
    const Result result = platform::ReadFile(context.files.PathOf(RealtimeFile::kNow), quotes);
    if (Failed(result)) return result != platform::kNotFound;
    common::ByteReader reader(common::BytesOf(quotes));
    while (reader.Left() >= sizeof(common::NowRecord))
        if (reader.Read<common::NowRecord>().volume != 0) return true;
    return false;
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
