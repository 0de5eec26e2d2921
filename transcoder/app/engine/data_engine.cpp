#include "transcoder/app/engine/data_engine.h"

#include <random>
#include <utility>

#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "platform/notices.h"
#include "platform/process.h"
#include "transcoder/app/engine/data_folders.h"
#include "transcoder/app/engine/data_proc.h"
#include "transcoder/app/engine/engine_timer.h"
#include "transcoder/app/engine/linked_stocks.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/market/day/holidays.h"

namespace transcoder {

namespace {

constexpr int kStatusMillis = 5000;
// No other transcoder waits longer for a source that hangs.
constexpr int kSourceEndMillis = 10000;

// The time of day in tenths of a second, and random bits above it: after a power cut two transcoders may
// start in the same tenth, and each would take the other's status for its own.
BroadcastSettings WithRunStamp(BroadcastSettings settings) {
    constexpr int kTimeBits = 20;
    const int64_t millis = platform::WallMillis();
    settings.RunStamp = common::TimeOfSeconds(millis / 1000).SecondOfDay() * 10 + millis % 1000 / 100;
    settings.RunStamp |= std::random_device()() << kTimeBits;
    return settings;
}

}  // namespace

CDataEngine::CDataEngine(EngineWindow& engineWindow, const StartOptions& startOptions, Factories factories)
    : CDataEngine(ReadStartSettings(), engineWindow, startOptions, std::move(factories)) {}

CDataEngine::CDataEngine(const StartSettings& start, EngineWindow& engineWindow,
                         const StartOptions& startOptions, Factories factories)
    : MarketHost(start.engine),
      options(startOptions),
      broadcast(WithRunStamp(start.broadcast)),
      EnableBeepWarn(start.EnableBeepWarn),
      window(engineWindow),
      factories_(std::move(factories)) {
    g_nRWTimeOut = start.RWTimeOut;
    state.BACKUPDAYS = start.BACKUPDAYS;
    state.BACKUPHKDAYS = start.BACKUPHKDAYS;
    state.UseDbfTime = start.UseDbfTime;
    state.ENABLE_TBZR = start.ENABLE_TBZR;
    for (int market = 0; market < kMarketCount; ++market)
        state.g_bForceFullInit[market] = options.g_bForceFullInit[market];
    const bool isSingle = broadcast.MDXMODE == WorkMode::kSingle;
    state.g_nStandbyState = isSingle ? kStandbyRunning : kStandbyListening;
    state.g_bBroadcastOn = isSingle;
}

CDataEngine::~CDataEngine() { Shutdown(); }

void CDataEngine::Init() {
    if (settings.SingleCPU && Failed(platform::BindToOneProcessor()))
        platform::ShowMessage("错误", "绑定单CPU失败!!");
    Create();
    timer_->Start();
    msgTimer.Start();
    blockTrades_.Start(options.g_bTestMode);
}

void CDataEngine::Create() {
    CreateDataFolders(settings);
    OpenBroadcast();
    for (int market = 0; market < settings.MarketCount(); ++market)
        markets_[market] = std::make_unique<CDataProc>(*this, market);
    drivers.Create(*this, factories_);
    if (factories_.dataService) service_ = factories_.dataService(*this);
    if (service_)
        level2Pushes.SetTarget(&service_->GetLevel2Pushes());
    else
        WriteLog(kLogError, "CDataEngine new CSrvUnit error");
    timer_ = std::make_unique<EngineTimer>(*this);
}

void CDataEngine::OpenBroadcast() {
    std::unique_ptr<CCaster> caster;
    if (settings.USE_IPX)
        caster = std::make_unique<CIpxCaster>();
    else
        caster = std::make_unique<CUdpCaster>();
    caster->Open(broadcastPort);
    sender.SetBroadcastCaster(std::move(caster));
}

void CDataEngine::StartDataService() {
    if (!service_) return;
    window.ShowStatusText("正在启动数据服务");
    isServing_ = true;
    const bool overSpx = ReadIntegerSetting(kSettingsFile, "Service", "TCPSPX", 1) == 1;
    window.ShowStatusText(service_->Start(overSpx) ? "已经启动数据服务" : "启动数据服务失败");
}

void CDataEngine::StopDataService() {
    if (!std::exchange(isServing_, false)) return;
    window.ShowStatusText("正在停止数据服务");
    service_->Stop();
}

// Whoever uses a thing ends before it: the services, the markets' threads, the sources, the markets, the
// socket.
void CDataEngine::Shutdown() {
    if (!timer_) return;
    StopDataService();
    blockTrades_.Stop();
    timer_->Stop();
    timer_.reset();
    msgTimer.Stop();
    listener.Close();

    window.ShowStatusText("停止数据扫描...");
    const int count = settings.MarketCount();
    for (int market = 0; market < count; ++market) markets_[market]->RequestStop();
    for (int market = 0; market < count; ++market) markets_[market]->Stop();
    StopSources();

    drivers.Delete();
    level2Pushes.SetTarget(nullptr);
    service_.reset();
    window.ShowStatusText("释放数据内存...");
    for (auto& market : markets_) market.reset();
    sender.SetBroadcastCaster(nullptr);
}

// Up to its end a source writes files of its market, which keeps its lock until then.
void CDataEngine::StopSources() {
    const int count = settings.MarketCount();
    const auto releaseLocks = [&] {
        for (int market = 0; market < count; ++market) markets_[market]->ReleaseLock();
    };
    {
        platform::Thread limit;
        limit.Start("MarketLocks", [&] {
            platform::Event().Wait(kSourceEndMillis);
            releaseLocks();
        });
        for (int market = 0; market < count; ++market) drivers.StopMarketDrivers(market, StopKind::kStop);
    }
    releaseLocks();
}

CDataProc* CDataEngine::GetDataProc(int market) const {
    return market >= 0 && market < kMarketCount ? markets_[market].get() : nullptr;
}

CMarketData* CDataEngine::GetMarket(int market) {
    CDataProc* const proc = GetDataProc(market);
    return proc ? &proc->m_Market : nullptr;
}

int CDataEngine::GetServicePort() const { return service_ ? service_->GetPort() : 0; }

int CDataEngine::GetOnlineUserCount() const { return service_ ? service_->GetOnlineUserCount() : 0; }

void CDataEngine::BroadcastStatusWhenDue() {
    const uint64_t now = platform::PacedMillis();
    uint64_t dueAt = shared.statusDueAt;
    if (now >= dueAt && shared.statusDueAt.compare_exchange_strong(dueAt, now + kStatusMillis))
        sender.BroadcastStatus();
}

bool CDataEngine::SharesDataTree(const common::LanStatus& status) const {
    return IsOnDataTree(settings, status.customerNumber, status.runStamp);
}

std::optional<bool> CDataEngine::IsHoliday(int market) const {
    if (!options.g_bTestMode) {
        const std::string root = settings.DATA + "\\";
        // Each look at the lists is logged.
        if (!platform::DoesServerAnswer(root)) return {};
        return platform::AskServer(
            root, [&] { return IsMarketHoliday(settings.DATA, market, platform::WallTime()); });
    }
    WriteLogFormat(kLogWarning, "[%s]市场以测试模式初始化转码机,设置当日非节假日", NamesOf(market).name);
    return false;
}

MarketProgress CDataEngine::GetMarketProgress(int market) const {
    MarketProgress progress;
    if (const CQuoteDriver* const files = drivers.Get(drivers.ExchangeSource(market))) {
        progress.fileDate = files->MarketDate();
        progress.fileTime = files->FileTime();
    }
    if (const CDataProc* const proc = GetDataProc(market)) {
        const bool isTold = market != kHongKong || !shared.owesHkNotice;
        progress.date = isTold ? proc->m_Market.Clock().Date() : 0;
        progress.minute = proc->m_Market.Clock().Minute();
    }
    return progress;
}

std::vector<LinkedStock> CDataEngine::LoadLinkedStocks(int market) {
    return ReadLinkedStocks(market, *GetMarket(market)->GetDay());
}

void CDataEngine::SetMarketStatus(int item, std::string_view text) {
    stateTexts.SetMarketStateText(item, text);
}

void CDataEngine::SetMarketQuote(int item, std::string_view code, std::string_view name, const char* news) {
    stateTexts.SetQuote(item, code, name, news);
}

void CDataEngine::BroadcastStamp(common::LanBroadcastRecord& record, uint8_t type) {
    sender.BroadcastStamp(record, type);
}

void CDataEngine::BroadcastRecord(const common::LanBroadcastRecord& record) {
    sender.BroadcastRecord(record);
}

void CDataEngine::BroadcastCodeNotice(const common::LanCodeNotice& notice) {
    sender.BroadcastCodeNotice(notice);
}

void CDataEngine::PushSnapshot(const L2SnapshotRecord& stock) {
    if (service_) service_->PushSnapshot(stock);
}

}  // namespace transcoder
