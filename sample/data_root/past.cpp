#include "sample/data_root/past.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <span>
#include <utility>

#include "common/datatree/file_names.h"
#include "common/datatree/history_files.h"
#include "common/datatree/trading_periods.h"
#include "sample/day/failure.h"
#include "sample/day/made_day.h"
#include "transcoder/market/history/cdptbp.h"

namespace sample {
namespace {

using common::DayLineRecord;
using common::WeightRecord;

constexpr int kDays = 365;
constexpr int kDaysOfBars = 31;
constexpr int kBarSeconds = 5 * 60;
constexpr int kStepsOfBar = kBarSeconds / kStepSeconds;
// A bar counts its amount in hundreds of yuan, a day in thousands.
constexpr int kYuanOfBar = 100;
constexpr int kYuanOfDay = 1000;
// How ex-rights events count one share.
constexpr int kShare = 10'000;

// What gets a record of its own: five minutes of the last month, and a whole day before it.
struct Stretch {
    // Of its last minute.
    common::PackedDateTime key = 0;
    int steps = 0;
    // How many usual steps' worth is traded in it.
    double trade = 0;

    bool IsBar() const { return steps == kStepsOfBar; }
};
using Stretches = std::vector<Stretch>;

// One for each stretch.
using Line = std::vector<DayLineRecord>;
// In the order of the listing.
using Lines = std::vector<Line>;

void AddDay(int date, bool hasBars, std::mt19937& random, Stretches& stretches) {
    const double mood = std::uniform_real_distribution(0.6, 1.4)(random);
    Stretch day;
    for (int end = kOpenSecond + kBarSeconds; end <= kCloseSecond; end += kBarSeconds) {
        if (PhaseAt(end - 1) == Phase::kLunch) continue;
        const Stretch bar{common::PackDateTime(date, common::MinutesToHhmm(end / 60)), kStepsOfBar,
                          kStepsOfBar * mood * BustleAt(end - kBarSeconds / 2)};
        if (hasBars) stretches.push_back(bar);
        day = {bar.key, day.steps + bar.steps, day.trade + bar.trade};
    }
    if (!hasBars) stretches.push_back(day);
}

Stretches StretchesBefore(int firstDay, std::mt19937& random) {
    const int32_t first = common::DayNumber(common::CalendarTimeOf(firstDay));
    Stretches stretches;
    for (int32_t day = first - kDays; day < first; ++day)
        if (common::WeekDay(day) % 6 != 0)
            AddDay(common::DateOfDayNumber(day).Date8(), day >= first - kDaysOfBars, random, stretches);
    return stretches;
}

bool StartsDay(const Stretches& stretches, size_t at) {
    return at == 0 || !common::IsSamePackedDay(stretches[at - 1].key, stretches[at].key);
}

// What a security is worth and how much of it is traded, on the way back through the past.
struct Standing {
    double value = 0;
    // Of the volume that is usual in a stretch: of its own, so that it differs from the others' of the day.
    double interest = 0;
};

double SomeInterest(std::mt19937& random) { return std::exp(0.5 * std::normal_distribution()(random)); }

// What its volume costs at its prices.
double YuanOf(const Security& security, const DayLineRecord& record) {
    return AmountOf(security, 1.0 * record.volume * security.Lot(), (record.open + record.close) / 2.0);
}

// Takes the value from the stretch's end back to its start.
DayLineRecord TradeBack(const Stretch& stretch, const Security& security, Moves& moves, std::mt19937& random,
                        Standing& standing) {
    double& value = standing.value;
    const double end = value;
    value *= 1 - moves.Of(security, random);
    const double reach = std::abs(moves.Of(security, random));
    const double upperShare = std::uniform_real_distribution()(random);
    const double volume = UsualVolume(security) * stretch.trade * standing.interest *
                          std::uniform_real_distribution(0.5, 1.5)(random);
    DayLineRecord record{};
    record.key = static_cast<int32_t>(stretch.key);
    record.open = security.RoundPrice(value);
    record.high = security.RoundPrice(std::max(value, end) * (1 + reach * upperShare));
    record.low = security.RoundPrice(std::min(value, end) * (1 - reach * (1 - upperShare)));
    record.close = security.RoundPrice(end);
    record.volume = static_cast<uint32_t>(volume / security.Lot()) + 1;
    record.amount = static_cast<uint32_t>(std::max(std::lround(YuanOf(security, record) / kYuanOfBar), 1L));
    return record;
}

// Back from the listing's closes, which the last stretch reaches. Those of indexes come out empty.
Lines MakeLines(const Listing& listing, const Stretches& stretches, std::mt19937& random) {
    Lines lines(listing.size(), Line(stretches.size()));
    std::vector<Standing> standings;
    for (const Security& security : listing)
        standings.push_back({1.0 * security.prevClose, SomeInterest(random)});
    Moves moves;
    for (size_t at = stretches.size(); at-- > 0;) {
        moves.GoOn(stretches[at].steps, random);
        for (size_t i = 0; i < listing.size(); ++i)
            if (!listing[i].HasMembers())
                lines[i][at] = TradeBack(stretches[at], listing[i], moves, random, standings[i]);
        if (!StartsDay(stretches, at)) continue;
        moves.GoOn(kStepsOfNight, random);
        for (size_t i = 0; i < listing.size(); ++i)
            if (!listing[i].HasMembers())
                standings[i] = {standings[i].value * (1 - moves.Of(listing[i], random)),
                                SomeInterest(random)};
    }
    return lines;
}

// What the members of an index are worth in a stretch.
struct Worth {
    double open = 0;
    double high = 0;
    double low = 0;
    double close = 0;
};

// Whether the transcoder counts the rising and falling members of the index: where the past had counts that
// no later day has, a chart of them would end with it.
bool HasCounts(const Security& index, const Listing& listing) {
    constexpr int kCountedIndexes = 3;
    const auto place = &index - &listing[MainIndexOf(listing, index.market)];
    return place < kCountedIndexes || index.code == "399005" || index.code == "399006";
}

Line FollowMembers(const Security& index, const Listing& listing, const Stretches& stretches,
                   const Lines& lines) {
    const bool hasCounts = HasCounts(index, listing);
    std::vector<Worth> worths(stretches.size());
    Line line(stretches.size());
    for (const int member : index.members) {
        const Line& own = lines[member];
        const double issued = listing[member].issued;
        uint32_t prevClose = own[0].open;
        for (size_t at = 0; at < line.size(); ++at) {
            if (at > 0 && StartsDay(stretches, at)) prevClose = own[at - 1].close;
            worths[at].open += issued * own[at].open;
            worths[at].high += issued * own[at].high;
            worths[at].low += issued * own[at].low;
            worths[at].close += issued * own[at].close;
            line[at].volume += own[at].volume;
            line[at].amount += own[at].amount;
            if (!hasCounts) continue;
            line[at].rising += own[at].close > prevClose;
            line[at].falling += own[at].close < prevClose;
        }
    }

    // The members reach their highs at different moments, and so their lows.
    constexpr double kSharedReach = 0.3;
    const auto points = [&](double worth) {
        return index.RoundPrice(index.prevClose * worth / worths.back().close);
    };
    for (size_t at = 0; at < line.size(); ++at) {
        const auto [open, high, low, close] = worths[at];
        line[at].key = static_cast<int32_t>(stretches[at].key);
        line[at].open = points(open);
        line[at].high = points(std::lerp(std::max(open, close), high, kSharedReach));
        line[at].low = points(std::lerp(std::min(open, close), low, kSharedReach));
        line[at].close = points(close);
    }
    return line;
}

Line BarsOf(const Line& line, const Stretches& stretches) {
    const auto first = std::ranges::find_if(stretches, &Stretch::IsBar);
    return {line.begin() + (first - stretches.begin()), line.end()};
}

void Merge(const DayLineRecord& next, DayLineRecord& day) {
    const DayLineRecord earlier = std::exchange(day, next);
    day.open = earlier.open;
    day.high = std::max<uint32_t>(earlier.high, next.high);
    day.low = std::min<uint32_t>(earlier.low, next.low);
    day.volume += earlier.volume;
    day.amount += earlier.amount;
}

Line DaysOf(const Line& line, const Stretches& stretches) {
    Line days;
    for (size_t at = 0; at < line.size(); ++at) {
        if (StartsDay(stretches, at))
            days.push_back(line[at]);
        else
            Merge(line[at], days.back());
    }
    for (DayLineRecord& day : days) {
        day.key = common::PackedToDate(day.key);
        day.amount = static_cast<uint32_t>(std::lround(1.0 * day.amount * kYuanOfBar / kYuanOfDay));
    }
    return days;
}

// How many shares an event made of one.
double SharesOfOne(const WeightRecord& event) {
    return 1 + (event.bonusShares + event.capitalisationShares) / (10.0 * kShare);
}

// Gives the days before an event the prices, volumes and amounts that they had then.
void TakeBack(const WeightRecord& event, const Security& share, std::span<DayLineRecord> days) {
    const double shares = SharesOfOne(event);
    const auto before = [&](uint32_t price) {
        return share.RoundPrice(price * shares + event.dividend / 10.0);
    };
    for (DayLineRecord& day : days) {
        day.open = before(day.open);
        day.high = before(day.high);
        day.low = before(day.low);
        day.close = before(day.close);
        day.volume = static_cast<uint32_t>(day.volume / shares);
        day.amount = static_cast<uint32_t>(std::lround(YuanOf(share, day) / kYuanOfDay));
    }
}

// After a third and after two thirds of the days.
std::vector<WeightRecord> AddEvents(const Security& share, Line& days) {
    std::vector<WeightRecord> events(2);
    events[0].bonusShares = 3 * kShare;
    events[0].dividend = 2000;
    events[1].capitalisationShares = 5 * kShare;
    events[1].dividend = 1500;
    double issued = share.issued;
    for (size_t i = events.size(); i-- > 0;) {
        const size_t place = days.size() * (i + 1) / (events.size() + 1);
        events[i].date = common::PackDateTime(days[place].key, 0);
        events[i].tradableShares = static_cast<uint32_t>(issued / 1e4);
        issued /= SharesOfOne(events[i]);
        TakeBack(events[i], share, std::span(days).first(place));
    }
    return events;
}

// Doesn't wait for the disk at each of hundreds of files: a root that is left half made is made anew.
template <class Record>
void WriteRecords(const common::SecurityFiles& files, const Security& security,
                  const std::vector<Record>& records) {
    const std::string path = common::SecurityFilePath(files, security.market, security.code);
    platform::DeleteFile(path);
    platform::File file;
    Require(file.Create(path), path);
    Require(file.WriteAt(0, common::ArrayBytes(records)), path);
}

}  // namespace

common::CdptbpRecord LastDaysOf(const std::string& code, const std::vector<DayLineRecord>& days, int lot) {
    common::NowRecord now{};
    common::SetText(now.code, code);
    now.high = days.back().high;
    now.low = days.back().low;
    now.last = days.back().close;
    return transcoder::MakeCdptbpRecord(now, days, lot);
}

void WritePast(const Listing& listing, int firstDay) {
    std::mt19937 random(firstDay);
    const Stretches stretches = StretchesBefore(firstDay, random);
    Lines lines = MakeLines(listing, stretches, random);
    for (const int market : kMarkets)
        for (const common::SecurityFiles& files :
             {common::kDayLineFiles, common::kFiveMinuteLineFiles, common::kExRightsFiles})
            Require(platform::CreateFolders(common::SecurityFilesFolder(files, market)), files.folder);

    const int lastDay = common::PackedToDate(stretches.back().key);
    std::map<int, std::string> lastDays;
    for (const int market : kMarkets)
        lastDays[market] = common::RecordText(common::CdptbpHead{{lastDay, lastDay}});
    const auto withEvents = std::ranges::find(listing, Kind::kAShare, &Security::kind);
    for (auto security = listing.begin(); security != listing.end(); ++security) {
        Line& line = lines[security - listing.begin()];
        if (security->kind == Kind::kTotals || security->kind == Kind::kIssue) continue;
        if (security->kind == Kind::kIndex) line = FollowMembers(*security, listing, stretches, lines);
        Line days = DaysOf(line, stretches);
        if (security == withEvents)
            WriteRecords(common::kExRightsFiles, *security, AddEvents(*security, days));
        WriteRecords(common::kDayLineFiles, *security, days);
        WriteRecords(common::kFiveMinuteLineFiles, *security, BarsOf(line, stretches));
        if (security->kind != Kind::kIndex)
            lastDays[security->market] +=
                common::RecordText(LastDaysOf(security->code, days, security->Lot()));
    }
    for (const auto& [market, content] : lastDays)
        WriteWhole(common::MarketFilePath(common::kHistoryTree, market, common::kCdptbpFileName), content);
}

}  // namespace sample
