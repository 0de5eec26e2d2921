#include "transcoder/app/engine/market_drivers.h"

#include <vector>

#include "common/text.h"
#include "platform/threads.h"
#include "transcoder/app/engine/source_texts.h"
#include "transcoder/base/log.h"
#include "transcoder/market/market_names.h"

namespace transcoder {

namespace {

using enum Source;

constexpr int kStartPauseMillis = 100;
constexpr int kFileDriverAttempt = 5;

bool IsAdapter(Source source) {
    return source == kShL1Adapter || source == kShL2Adapter || source == kSzL1Adapter ||
           source == kSzL2Adapter;
}

// Sources that no setting switches off: it is an error when they don't start.
bool IsEssential(Source source) {
    return source == kMktdt || source == kShow2003 || source == kSjs || source == kFileDrv ||
           source == kHkClient;
}

// Of Shanghai and Shenzhen, by market.
constexpr Source kLevel2Adapters[] = {kShL2Adapter, kSzL2Adapter};
constexpr Source kLevel1Adapters[] = {kShL1Adapter, kSzL1Adapter};
constexpr Source kBuiltInLevel2[] = {kShL2Client, kSzL2Adapter};
constexpr Source kStreams[] = {kShStream, kSzStream};

}  // namespace

bool MarketDrivers::IsAskedFor(Source source) const {
    const EngineSettings& settings = host_.settings;
    if (source == kSzL1Adapter) return settings.SzDrvMode == 0;
    if (source == kSzStream) return settings.SzDrvMode == 1;
    if (source == kShL1Adapter || source == kShL2Adapter) return settings.ShDrvMode == 0;
    if (source == kShStream || source == kShL2Client) return settings.ShDrvMode == 1;
    return source != kFileDrv || settings.FileDrvMode != 0;
}

void MarketDrivers::Create(CDataEngine& engine, const Factories& factories) {
    for (size_t i = 0; i < drivers_.size(); ++i) {
        const auto source = static_cast<Source>(i);
        if (!IsAskedFor(source)) continue;
        if (factories.sources[i]) drivers_[i] = factories.sources[i](engine);
        if (!drivers_[i]) WriteLog(kLogError, TextsOf(source).missing);
    }
}

void MarketDrivers::Delete() {
    for (const Source source : {kShow2003, kMktdt, kSjs, kShL2Adapter, kShL2Client, kSzL2Adapter, kHkClient,
                                kShStream, kSzStream, kShL1Adapter, kSzL1Adapter, kFileDrv}) {
        const char* const text = TextsOf(source).deleting;
        if (text && Present(source) && (source != kHkClient || host_.settings.EnableHk))
            window_.ShowStatusText(text);
        drivers_[static_cast<size_t>(source)].reset();
    }
    for (auto& base : g_pBaseDriver) base = nullptr;
}

CQuoteDriver* MarketDrivers::Present(Source source) const {
    CQuoteDriver* const driver = Get(source);
    return driver && driver->IsEnabled() ? driver : nullptr;
}

CQuoteDriver* MarketDrivers::Ready(Source source) const {
    CQuoteDriver* const driver = Get(source);
    return driver && driver->IsQuoteReady() ? driver : nullptr;
}

CQuoteDriver* MarketDrivers::FileDriverOf(int market) const {
    return market == host_.settings.FileDrvMode - 1 ? Get(kFileDrv) : nullptr;
}

Source MarketDrivers::ExchangeSource(int market) const {
    if (market == kShanghai) return host_.settings.EnableMKTDT ? kMktdt : kShow2003;
    return market == kShenzhen ? kSjs : kHkClient;
}

bool MarketDrivers::StartMarketDrivers(int market, int attempt) {
    std::vector<Source> sources;
    if (market == kHongKong)
        sources = {kHkClient};
    else if (host_.settings.DrvMode(market) == 0)
        sources = {kLevel1Adapters[market], kLevel2Adapters[market]};
    else
        sources = {ExchangeSource(market), kStreams[market], kBuiltInLevel2[market]};
    if (FileDriverOf(market) && attempt >= kFileDriverAttempt) sources.push_back(kFileDrv);

    bool hasStarted = false;
    for (const Source source : sources) {
        if (IsEssential(source) || Present(source)) hasStarted |= Start(source);
        if (!platform::Sleep(kStartPauseMillis)) break;
    }
    return hasStarted;
}

bool MarketDrivers::Start(Source source) {
    const SourceTexts& texts = TextsOf(source);
    window_.ShowStatusText(texts.starting);
    WriteLog(kLogSystem, texts.begun);
    CQuoteDriver* const driver = Get(source);
    bool& hasStarted = hasStarted_[static_cast<size_t>(source)];
    const bool activates = IsAdapter(source) && hasStarted;
    const bool isStarted = driver && (activates ? driver->Activate() : driver->Start());

    const std::string how = IsAdapter(source) ? std::to_string(activates) : "";
    hasStarted = isStarted;
    if (isStarted)
        WriteLog(kLogSystem, texts.started + how);
    else if (source == kFileDrv)
        WriteLogFormat(kLogError, "启动文件驱动[%d]失败", host_.settings.FileDrvMode - 1);
    else
        WriteLog(IsEssential(source) ? kLogError : kLogWarning, texts.failed + how);
    return isStarted;
}

void MarketDrivers::StopMarketDrivers(int market, StopKind kind) {
    std::vector<Source> sources = {ExchangeSource(market)};
    if (market == kShanghai)
        sources.insert(sources.end(), {kShL2Adapter, kShL2Client, kShL1Adapter, kShStream});
    if (market == kShenzhen) sources.insert(sources.end(), {kSzStream, kSzL1Adapter, kSzL2Adapter});
    for (const Source source : sources) {
        CQuoteDriver* const driver = Present(source);
        if (!driver) continue;
        window_.ShowStatusText(TextsOf(source).stopping);
        if (IsAdapter(source) && kind == StopKind::kSuspend)
            driver->Suspend();
        else
            hasStarted_[static_cast<size_t>(source)] = !driver->Stop();
    }
    if (CQuoteDriver* const files = FileDriverOf(market)) StopFileDriver(*files, market);
    ResetBaseDrivers(market);
}

void MarketDrivers::StopFileDriver(CQuoteDriver& driver, int market) {
    window_.ShowStatusText(TextsOf(kFileDrv).stopping);
    WriteLog(kLogSystem, "停止文件驱动...");
    if (driver.Stop())
        WriteLog(kLogSystem, "停止文件驱动成功");
    else
        WriteLogFormat(kLogError, "停止动文件驱动[%d]失败", market);
}

void MarketDrivers::ResetBaseDrivers(int market) {
    if (market != kHongKong) g_pBaseDriver[market] = nullptr;
}

CQuoteDriver* MarketDrivers::SelectQuoteDriver(int market) {
    if (market == kHongKong) return Get(kHkClient);
    return host_.settings.DrvMode(market) == 1 ? SelectBuiltIn(market) : SelectLibrary(market);
}

CQuoteDriver* MarketDrivers::SelectBuiltIn(int market) {
    std::atomic<int>& level = host_.state.g_nSourceLevel[market];
    if (CQuoteDriver* const driver = Ready(kBuiltInLevel2[market])) {
        level = kLevel2;
        return driver;
    }
    if (CQuoteDriver* const driver = Ready(kStreams[market])) {
        level = kLevel1;
        return driver;
    }
    CQuoteDriver* const files = Get(ExchangeSource(market));
    level = files && files->IsWorking() ? kExchangeFiles : kNoSource;
    return files;
}

CQuoteDriver* MarketDrivers::SelectLibrary(int market) {
    const auto choose = [&](CQuoteDriver* driver, SourceLevel level, const char* name) {
        host_.state.g_nSourceLevel[market] = level;
        if (driver->IsCodeTableReady()) ClaimBase(market, *driver, name);
        return driver;
    };
    const bool isShanghai = market == kShanghai;
    if (CQuoteDriver* const level2 = Ready(kLevel2Adapters[market]))
        return choose(level2, kLevel2, isShanghai ? "TqDrvShL2" : "TqDrvSzL2");
    CQuoteDriver* const level1 = Get(kLevel1Adapters[market]);
    if (level1 && (isShanghai ? level1->IsQuoteReady() : level1->IsCodeTableReady()))
        return choose(level1, kLevel1, isShanghai ? "TqDrvShL1" : "TqDrvSzL1");
    CQuoteDriver* const files = FileDriverOf(market);
    return files && files->IsQuoteReady() ? choose(files, kLevel1, "FileDrv") : nullptr;
}

void MarketDrivers::ClaimBase(int market, CQuoteDriver& driver, const char* name) {
    CQuoteDriver* none = nullptr;
    if (g_pBaseDriver[market].compare_exchange_strong(none, &driver))
        WriteLogFormat(kLogSystem, "%s市场启动%s基础行情", NamesOf(market).name, name);
}

CQuoteDriver* MarketDrivers::GetBaseDriver(int market) const {
    if (market == kHongKong) return Get(kHkClient);
    CQuoteDriver* const base =
        host_.settings.DrvMode(market) == 0 ? g_pBaseDriver[market].load() : Get(ExchangeSource(market));
    CQuoteDriver* const files = FileDriverOf(market);
    return base && files && !base->IsCodeTableReady() ? files : base;
}

std::string_view MarketDrivers::NotReadyText(int market, bool areQuotesDue) const {
    const auto delivers = [&](const CQuoteDriver& driver) {
        return driver.IsWorking() && (!areQuotesDue || driver.IsQuoteReady());
    };
    if (market != kHongKong)
        for (const Source source : {kLevel2Adapters[market], kLevel1Adapters[market], kStreams[market]})
            if (const CQuoteDriver* const driver = Present(source))
                return delivers(*driver) ? "" : TextsOf(source).notReady;

    const CQuoteDriver* const exchange = Present(ExchangeSource(market));
    const CQuoteDriver* const files = FileDriverOf(market);
    if (files && (market == kShanghai || !exchange)) {
        if (delivers(*files)) return "";
        return market == kShanghai ? " 上海文件驱动未就绪 " : " 深圳文件驱动未就绪 ";
    }
    return !exchange || exchange->IsWorking() ? "" : TextsOf(ExchangeSource(market)).notReady;
}

void MarketDrivers::FetchSzTables(int market) {
    if (market != kShenzhen) return;
    for (const auto& [source, level] : {std::pair(kSzL1Adapter, 1), {kSzL2Adapter, 2}}) {
        CQuoteDriver* const driver = Present(source);
        if (!driver) continue;
        window_.ShowStatusText(common::Format("从深圳Level%d驱动取数据", level));
        driver->FetchIndexAndStocks(false);
    }
}

void MarketDrivers::ReloadQuoteTables(int market) {
    CQuoteDriver* const source = market == kHongKong ? nullptr : SelectQuoteDriver(market);
    if (source) source->ReloadIndexAndStocks();
}

void MarketDrivers::FetchSzWeightedAverages(int market) {
    if (market != kShenzhen) return;
    for (const auto& [source, level] : {std::pair(kSzL2Adapter, 2), {kSzL1Adapter, 1}})
        if (CQuoteDriver* const driver = Get(source); driver && driver->FetchWeightedAverages() < 0)
            WriteLogFormat(kLogError, "从深圳Level%d驱动取加权平均数据失败", level);
}

}  // namespace transcoder
