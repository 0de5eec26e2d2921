/*
 * Owns the quote drivers of the markets and decides which of them serves each market. The
 * constructor ranks the sources per market, Create makes the drivers, and StartMarketDrivers and
 * StopMarketDrivers run them. SelectQuoteDriver then walks the ranking and notes the chosen level
 * in the host's state, while the base driver, once claimed, stays until the market is stopped.
 * Delivers compares what a driver has told with the minute until which trades are due, and both
 * HasQuotes and the alarm texts rest on it.
 */
#include "transcoder/app/engine/market_drivers.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "common/text.h"
#include "platform/threads.h"
#include "transcoder/base/log.h"
#include "transcoder/market/day/trading_hours.h"
#include "transcoder/market/market_data.h"
#include "transcoder/market/source/market_names.h"
#include "transcoder/sources/listed_securities.h"

namespace transcoder {

namespace {

constexpr int kStartPauseMillis = 100;
constexpr int kFileDriverAttempt = 5;
// By so much our clock may be behind, by which Hong Kong's feed is timed.
constexpr int kClockMinutes = 5;
// An alarm waits as long as the partners do.
constexpr int kPatienceMinutes = 2;

const auto kAllSources = std::views::iota(size_t{0}, kSourceCount) |
                         std::views::transform([](size_t i) { return static_cast<Source>(i); });

bool IsOfMode(const SourceRow& row, const EngineSettings& settings) {
    return row.mode == DriverMode::kBoth || row.mode == DriverMode{settings.DrvMode(row.market)};
}

// Gives 0 when the market has no categories or no data yet; then a driver that has told anything
// at all is up to date.
int DueUntil(MarketHost& host, int market, int minute) {
    const std::shared_ptr<const CategoryTable> categories = CategoriesOf(host, market);
    const CMarketData* const data = host.GetMarket(market);
    return categories && data ? TradesDueUntil(*categories, data->endTime, minute) : 0;
}

}  // namespace

// The ranking follows the settings as they are at construction. Of the sources that read exchange
// files, a market gets only the one ExchangeSource names, and the highest level comes first.
MarketDrivers::MarketDrivers(MarketHost& host, EngineWindow& window) : host_(host), window_(window) {
    for (int market = 0; market < kMarketCount; ++market) {
        std::vector<Source>& sources = ranked_[market];
        for (const Source source : kAllSources) {
            const SourceRow& row = RowOf(source);
            const bool isOtherReader = row.level == kExchangeFiles && source != ExchangeSource(market);
            if (row.market == market && IsOfMode(row, host.settings) && !isOtherReader)
                sources.push_back(source);
        }
        std::ranges::sort(sources, std::greater(), [](Source source) { return RowOf(source).level; });
    }
}

// Essential sources are made in whatever mode, though the ranking still leaves out those of
// another mode. The file driver has a setting of its own.
bool MarketDrivers::IsAskedFor(Source source) const {
    if (source == Source::kFileDrv) return host_.settings.FileDrvMode != 0;
    const SourceRow& row = RowOf(source);
    return row.isEssential || IsOfMode(row, host_.settings);
}

// A source without a factory, or whose factory returns nothing, is logged and its place stays
// empty, so users of Get must expect null.
void MarketDrivers::Create(CDataEngine& engine, const Factories& factories) {
    for (const Source source : kAllSources) {
        if (!IsAskedFor(source)) continue;
        const auto place = static_cast<size_t>(source);
        if (factories.sources[place]) drivers_[place] = factories.sources[place](engine);
        if (!drivers_[place]) WriteLog(kLogError, RowOf(source).missing);
    }
}

void MarketDrivers::Delete() {
    for (const Source source : kAllSources | std::views::reverse) {
        const char* const text = RowOf(source).deleting;
        if (text && Present(source) && (source != Source::kHkClient || host_.settings.EnableHk))
            window_.ShowStatusText(text);
        drivers_[static_cast<size_t>(source)].reset();
    }
    // These are bare pointers to the drivers deleted above and must not outlive them.
    for (auto& base : g_pBaseDriver) base = nullptr;
}

// Unlike Get, this also hides a driver that exists but isn't enabled.
CQuoteDriver* MarketDrivers::Present(Source source) const {
    CQuoteDriver* const driver = Get(source);
    return driver && driver->IsEnabled() ? driver : nullptr;
}

int MarketDrivers::DateOf(int market) const {
    const CMarketData* const data = host_.GetMarket(market);
    return data ? data->Clock().Date() : 0;
}

// FileDrvMode is the market's number plus one: 1 stands for market 0, and 0 gives -1, which
// matches no market.
CQuoteDriver* MarketDrivers::FileDriverOf(int market) const {
    return market == host_.settings.FileDrvMode - 1 ? Get(Source::kFileDrv) : nullptr;
}

Source MarketDrivers::ExchangeSource(int market) const {
    using enum Source;
    if (market == kShanghai) return host_.settings.EnableMKTDT ? kMktdt : kShow2003;
    return market == kShenzhen ? kSjs : kHkClient;
}

// Attempts count from 1. The file driver joins behind all ranked sources, and only from the fifth
// attempt on. One source that starts is enough for success.
bool MarketDrivers::StartMarketDrivers(int market, int attempt) {
    std::vector<Source> sources = ranked_[market];
    if (FileDriverOf(market) && attempt >= kFileDriverAttempt) sources.push_back(Source::kFileDrv);
    areStarted_[market] = true;

    bool hasStarted = false;
    for (const Source source : sources) {
        // The file driver isn't tried before attempt 5, so that one is its first and is announced
        // like attempt 1 of the others.
        const bool isFirstAttempt = attempt <= (source == Source::kFileDrv ? kFileDriverAttempt : 1);
        if (RowOf(source).isEssential || Present(source)) hasStarted |= Start(source, isFirstAttempt);
        // A sleep that returns false ends the round; what has started so far still counts.
        if (!platform::Sleep(kStartPauseMillis)) break;
    }
    return hasStarted;
}

bool MarketDrivers::Start(Source source, bool isFirstAttempt) {
    const SourceRow& row = RowOf(source);
    if (isFirstAttempt) {
        window_.ShowStatusText(row.starting);
        WriteLog(kLogSystem, row.begun);
    }
    CQuoteDriver* const driver = Get(source);
    bool& hasStarted = hasStarted_[static_cast<size_t>(source)];
    // An adapter that has been started is only activated, be it after a suspension or in a
    // repeated attempt. If that fails, hasStarted turns false and the next attempt makes a full
    // start.
    const bool activates = row.isAdapter && hasStarted;
    const bool isStarted = driver && (activates ? driver->Activate() : driver->Start());

    const std::string how = row.isAdapter ? std::to_string(activates) : "";
    // The exchange stores the new outcome and yields the old one. Repeated attempts are logged
    // only when the outcome changes, else each retry would fill the log with the same line.
    if (std::exchange(hasStarted, isStarted) == isStarted && !isFirstAttempt) return isStarted;
    if (isStarted)
        WriteLog(kLogSystem, row.started + how);
    else if (source == Source::kFileDrv)
        WriteLogFormat(kLogError, "启动文件驱动[%d]失败", host_.settings.FileDrvMode - 1);
    else
        WriteLog(row.isEssential ? kLogError : kLogWarning, row.failed + how);
    return isStarted;
}

// Stops in the reverse of the sources' order. The base is given up last, so that the next
// selection can claim a new one.
void MarketDrivers::StopMarketDrivers(int market, StopKind kind) {
    areStarted_[market] = false;
    for (const Source source : kAllSources | std::views::reverse) {
        const SourceRow& row = RowOf(source);
        if (row.market != market || (row.level == kExchangeFiles && source != ExchangeSource(market)))
            continue;
        CQuoteDriver* const driver = Present(source);
        if (!driver) continue;
        window_.ShowStatusText(row.stopping);
        // A suspended adapter keeps hasStarted_, which is what makes Start activate it later.
        // After a stop the flag is cleared only if the stop succeeded.
        if (row.isAdapter && kind == StopKind::kSuspend)
            driver->Suspend();
        else
            hasStarted_[static_cast<size_t>(source)] = !driver->Stop();
    }
    if (CQuoteDriver* const files = FileDriverOf(market)) StopFileDriver(*files, market);
    ResetBaseDrivers(market);
}

void MarketDrivers::StopFileDriver(CQuoteDriver& driver, int market) {
    window_.ShowStatusText(RowOf(Source::kFileDrv).stopping);
    WriteLog(kLogSystem, "停止文件驱动...");
    if (driver.Stop())
        WriteLog(kLogSystem, "停止文件驱动成功");
    else
        WriteLogFormat(kLogError, "停止动文件驱动[%d]失败", market);
}

void MarketDrivers::ResetBaseDrivers(int market) {
    if (market != kHongKong) g_pBaseDriver[market] = nullptr;
}

// Besides returning a driver this sets the market's source level and may claim the base, so
// calling it isn't free of effects. Hong Kong has a single source and touches neither.
CQuoteDriver* MarketDrivers::SelectQuoteDriver(int market) {
    if (market == kHongKong) return Get(Source::kHkClient);
    const int date = DateOf(market);
    std::atomic<int>& level = host_.state.g_nSourceLevel[market];
    const auto choose = [&](Source source, CQuoteDriver* driver) {
        level = RowOf(source).level;
        if (host_.settings.DrvMode(market) == 0) ClaimBase(market, source, *driver);
        return driver;
    };
    for (const Source source : ranked_[market]) {
        const SourceRow& row = RowOf(source);
        CQuoteDriver* const driver = Get(source);
        // No source ranks behind the exchange's files.
        if (row.level == kExchangeFiles) {
            const int now = platform::WallTime().MinuteOfDay();
            // The driver is returned even when it delivers nothing, and may be null; the level
            // alone tells the difference. The walk ends here in either case.
            level = driver && Delivers(*driver, market, now) ? kExchangeFiles : kNoSource;
            return driver;
        }
        if (driver && driver->IsResponding() &&
            (row.needsOnlyCodes ? driver->IsCodeTableReady(date) : driver->IsQuoteReady(date)))
            return choose(source, driver);
    }
    CQuoteDriver* const files = FileDriverOf(market);
    return files && files->IsQuoteReady(date) ? choose(Source::kFileDrv, files) : nullptr;
}

// The first driver chosen with a ready code table becomes the base. The exchange succeeds only on
// an empty place, so a better source that turns up later doesn't replace it before
// ResetBaseDrivers.
void MarketDrivers::ClaimBase(int market, Source source, CQuoteDriver& driver) {
    CQuoteDriver* none = nullptr;
    if (!driver.IsCodeTableReady(DateOf(market)) ||
        !g_pBaseDriver[market].compare_exchange_strong(none, &driver))
        return;
    if (areStarted_[market])
        WriteLogFormat(kLogSystem, "%s市场启动%s基础行情", NamesOf(market).name, RowOf(source).base);
}

// The file driver steps in only for a base that exists but has no code table for the market's
// date; without a base the result is null.
CQuoteDriver* MarketDrivers::GetBaseDriver(int market) const {
    if (market == kHongKong) return Get(Source::kHkClient);
    CQuoteDriver* const base =
        host_.settings.DrvMode(market) == 0 ? g_pBaseDriver[market].load() : Get(ExchangeSource(market));
    CQuoteDriver* const files = FileDriverOf(market);
    return base && files && !base->IsCodeTableReady(DateOf(market)) ? files : base;
}

bool MarketDrivers::HasQuotes(int market) {
    const CQuoteDriver* const source = SelectQuoteDriver(market);
    return source && Delivers(*source, market, platform::WallTime().MinuteOfDay());
}

// A list that stands in for a missing source has told nothing.
bool MarketDrivers::Delivers(const CQuoteDriver& driver, int market, int minute) const {
    const int today = platform::WallTime().Date8();
    const Told told = driver.ToldOf(today);
    // A minute below 0 means that nothing has been told today.
    if (!driver.IsStarted() || !driver.IsQuoteReady(today) || told.minute < 0) return false;
    const int slack = market == kHongKong ? kClockMinutes : kCallMinutes;
    // For Hong Kong, with trades due until minute 600, a driver that has told up to 595 still
    // delivers and one at 594 doesn't, unless it says that it goes on.
    return told.goesOn || told.minute + slack >= DueUntil(host_, market, minute);
}

// An empty text means no alarm. The best ranked source that is present and has a text of its own
// decides alone; sources behind it aren't asked.
std::string_view MarketDrivers::NotReadyText(int market) const {
    const common::CalendarTime now = platform::WallTime();
    const CMarketData* const data = host_.GetMarket(market);
    const auto delivers = [&](const CQuoteDriver& driver) {
        // Behind the market's end nobody waits for more than the file.
        if (!data || now.Hhmm() >= data->endTime) return driver.IsWorking();
        const int minute = now.MinuteOfDay() - kPatienceMinutes;
        // Hong Kong closes at noon on some days, and its feed doesn't say so. What it has told of the
        // afternoon does.
        const int end = driver.ToldOf(now.Date8()).minute + kClockMinutes;
        // If the feed stopped at minute 725 and it is now 900, end is 730 and minute 898. When
        // trades were due by 730, the feed is judged at 730, and the silence since then raises no
        // alarm.
        const bool mayBeOver = market == kHongKong && DueUntil(host_, market, end) > 0;
        return Delivers(driver, market, mayBeOver ? std::min(minute, end) : minute);
    };
    const Source last = ExchangeSource(market);
    for (const Source source : ranked_[market]) {
        const char* const text = RowOf(source).notReady;
        const CQuoteDriver* const driver = source == last || !text ? nullptr : Present(source);
        if (driver) return delivers(*driver) ? "" : text;
    }

    const CQuoteDriver* const exchange = Present(last);
    const CQuoteDriver* const files = FileDriverOf(market);
    // In Shanghai the file driver is judged even beside a present exchange source, elsewhere only
    // in the absence of one.
    if (files && (market == kShanghai || !exchange)) {
        if (delivers(*files)) return "";
        return market == kShanghai ? " 上海文件驱动未就绪 " : " 深圳文件驱动未就绪 ";
    }
    return !exchange || delivers(*exchange) ? "" : RowOf(last).notReady;
}

void MarketDrivers::FetchSzTables(int market) {
    if (market != kShenzhen) return;
    // Here the best ranked adapter is asked last, while FetchSzWeightedAverages goes by rank. In
    // both, a failure is logged and the rest are still asked.
    for (const Source source : ranked_[market] | std::views::reverse) {
        CQuoteDriver* const driver = RowOf(source).isAdapter ? Present(source) : nullptr;
        if (!driver) continue;
        window_.ShowStatusText(common::Format("从深圳%s驱动取数据", RowOf(source).feeding));
        if (driver->FetchIndexAndStocks() < 0)
            WriteLogFormat(kLogError, "从深圳%s驱动取数据失败", RowOf(source).feeding);
    }
}

// False for Hong Kong, for a market without a source and for a failed reload alike.
bool MarketDrivers::ReloadQuoteTables(int market) {
    CQuoteDriver* const source = market == kHongKong ? nullptr : SelectQuoteDriver(market);
    return source && source->ReloadIndexAndStocks() >= 0;
}

void MarketDrivers::FetchSzWeightedAverages(int market) {
    if (market != kShenzhen) return;
    for (const Source source : ranked_[market]) {
        CQuoteDriver* const driver = RowOf(source).isAdapter ? Present(source) : nullptr;
        if (driver && driver->FetchWeightedAverages() < 0)
            WriteLogFormat(kLogError, "从深圳%s驱动取加权平均数据失败", RowOf(source).feeding);
    }
}

}  // namespace transcoder
