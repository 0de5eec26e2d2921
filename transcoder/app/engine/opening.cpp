#include "transcoder/app/engine/opening.h"

#include <utility>

#include "platform/disk_answers.h"
#include "platform/system_info.h"
#include "transcoder/app/engine/version.h"
#include "transcoder/market/day/quote_broadcast.h"

namespace transcoder {

namespace {

constexpr int kLoadAgainMillis = 5000;
constexpr int kAskAgainMillis = 1000;

enum Progress { kCategoriesLoaded = 11, kAllocated = 12, kInitialising = 13, kInitialised = 14 };

void LogVersions() {
    platform::SystemVersion system;
    if (Failed(platform::SystemInfo().GetVersion(system)))
        WriteLog(kLogSystem, "当前操作系统不能识别");
    else
        WriteLogFormat(kLogSystem, "当前操作系统版本[%s]", system.Text().c_str());
    WriteLogFormat(kLogSystem, "当前转码机版本[L2MDX V%d.%d Build %03d-%03d]", kMajorVersion, kMinorVersion,
                   kBuildNumber, kPatchNumber);
}

}  // namespace

bool Opening::IsDue() const {
    return platform::PacedMillis() >= dueAt_ ||
           (awaitedDate_ != 0 && awaitedDate_ == platform::WallTime().Date8() && HasCodeTable());
}

bool Opening::IsWaiting() const { return platform::PacedMillis() < isWaitingUntil_; }

void Opening::Reset() {
    attempt_ = 0;
    dueAt_ = isWaitingUntil_ = 0;
    keepsBaseDriver_ = hasListened_ = false;
    toldFailures_.clear();
}

void Opening::PutOff(int millis) { dueAt_ = platform::PacedMillis() + millis; }

bool Opening::AwaitServer() {
    TellOnce("市场文件所在的服务器没有应答,稍后再试", "", kLogWarning);
    // A partner that works on the market would fall silent for who says meanwhile that he has it.
    run_.lock.Release();
    return AskAgain();
}

bool Opening::AskAgain() {
    // A new start of the sources would cost their tables.
    if (run_.engine.drivers.AreStarted(run_.market)) awaitedDate_ = platform::WallTime().Date8();
    dueAt_ = 0;
    run_.Pause(kAskAgainMillis);
    return false;
}

bool Opening::Attempt() {
    CDataEngine& engine = run_.engine;
    const bool wasElsewhere = engine.state.standsBy[run_.market];
    const bool isAwaited = std::exchange(awaitedDate_, 0) == platform::WallTime().Date8();
    PutOff();
    // Another one was quicker, or the file server can't tell; the next look at the lock does.
    if (!run_.lock.Take()) return AskAgain();
    const std::optional<bool> isClosed = wasElsewhere ? IsClosedByOther() : false;
    if (!isClosed) return AwaitServer();
    if (*isClosed) {
        run_.Enter(MarketStage::kClosed);
        PutOff((kMinutesPerDay - platform::WallTime().MinuteOfDay()) * common::kMinuteMillis);
        return false;
    }
    if (!LoadCategories()) return false;
    const std::optional<bool> seemedNew = run_.data.CheckFullInit();
    if (!seemedNew) return AwaitServer();
    isWaitingUntil_ = dueAt_ + kAttemptMillis;
    ++attempt_;
    run_.Enter(MarketStage::kOpening);
    if (engine.broadcast.MDXMODE != WorkMode::kHotStandby) engine.sender.BroadcastStatus();
    if (attempt_ == 1) {
        engine.window.ShowStatusText(common::Format("%s市场开始初始化", run_.name));
        if (run_.market == kShanghai) LogVersions();
    }

    run_.Progress(kCategoriesLoaded);
    if (!run_.data.ClearContractFile()) return AwaitServer();
    // A new start of the sources would begin with empty tables.
    if (!(isAwaited && HasCodeTable()) && !AwaitDrivers()) return false;
    if (MustEnd()) return false;
    if (!AllocSpace()) return false;
    run_.Progress(kAllocated);
    // Today's files would be lost if they only seemed to be missing, as the server has failed again.
    const std::optional<bool> isNew = run_.data.CheckFullInit();
    if (isNew != seemedNew) return AwaitServer();

    if (run_.market == kShanghai && engine.settings.ShDrvMode == 1) engine.msgTimer.RequestPruning();
    run_.Enter(MarketStage::kInitialising);
    if (run_.market == kShenzhen) TakeFlofCodes();
    if (*isNew && !BeginAfresh()) return false;
    return Initialise();
}

bool Opening::Initialise() {
    awaitedDate_ = 0;
    run_.Progress(kInitialising);
    const bool isReady = run_.data.InitMarket();
    // Nothing is wrong with the files then.
    if (MustEnd()) return false;
    if (isReady) {
        run_.Progress(kInitialised);
        if (std::exchange(hasNewTable_, false)) TellNewTable();
        Reset();
        return true;
    }

    if (!run_.data.MustBeginAfresh()) {
        dueAt_ = platform::PacedMillis() + kLoadAgainMillis;
        return false;
    }
    const int date = run_.data.Clock().Date();
    const bool isFirstFailure = std::exchange(failedDate_, date) != date;
    dueAt_ = platform::PacedMillis() + kAttemptMillis;
    if (!BuildCodeTable()) {
        WriteLogFormat(kLogSystem, "[%s]码表恢复失败，将再次启动!", run_.name);
        BackToStandby();
        run_.ShowState("行情库尚未到达");
        return false;
    }
    WriteLogFormat(kLogWarning, "[%s]市场初始化时异常,备份原实时文件后重新完全初始化", run_.name);
    // The next initialisation sets the day aside that failed to load. It may fail too, as on a full disk.
    if (isFirstFailure) dueAt_ = 0;
    return false;
}

bool Opening::StartListening() {
    PutOff();
    if (!LoadCategories() || !AllocSpace()) return false;
    // The sources would load the ticks of another day.
    if (!run_.data.ClearContractFile()) return AwaitServer();
    run_.engine.drivers.StartMarketDrivers(run_.market, std::exchange(hasListened_, true) ? 2 : 1);
    awaitedDate_ = platform::WallTime().Date8();
    return true;
}

bool Opening::ListenEarly() {
    PutOff();
    if (!LoadCategories()) return false;
    StartDrivers();
    awaitedDate_ = platform::WallTime().Date8();
    return true;
}

// The transcoder that had the market until now has written the day's history.
std::optional<bool> Opening::IsClosedByOther() const {
    const common::CalendarTime now = platform::WallTime();
    if (now.Hhmm() < run_.data.endTime) return false;
    const std::optional<bool> isUnworked = run_.data.IsUnworked(now.Date8());
    if (!isUnworked) return {};
    return !*isUnworked;
}

bool Opening::LoadCategories() {
    if (run_.data.LoadCategories()) return true;
    TellOnce("市场读取配置文件Rukkind.cfg发生错误", "", kLogError);
    run_.ShowState("读取Rukkind配置文件错误");
    return false;
}

bool Opening::AllocSpace() {
    if (run_.data.AllocSpace()) return true;
    TellOnce("市场重新分配内存时发生错误", "", kLogError);
    run_.ShowState("重新分配内存错误");
    return false;
}

bool Opening::StartDrivers() { return run_.engine.drivers.StartMarketDrivers(run_.market, attempt_); }

bool Opening::HasCodeTable() const {
    // Makes one the base driver when it is ready.
    run_.engine.SelectQuoteDriver(run_.market);
    const CQuoteDriver* const base = run_.engine.GetBaseDriver(run_.market);
    return base && base->IsCodeTableReady(platform::WallTime().Date8());
}

bool Opening::AwaitDrivers() {
    if (!std::exchange(keepsBaseDriver_, true)) run_.engine.drivers.ResetBaseDrivers(run_.market);
    awaitedDate_ = platform::WallTime().Date8();
    if (!StartDrivers() && !Complain("市场启动行情驱动失败,无法初始化码表")) return false;
    if (HasCodeTable()) {
        awaitedDate_ = 0;
        return true;
    }
    const CQuoteDriver* const base = run_.engine.GetBaseDriver(run_.market);
    if (!base) return Complain("市场启动行情驱动失败, 获取驱动失败");
    keepsBaseDriver_ = false;
    return Complain("市场启动行情驱动失败,初始化次数",
                    common::Format("\t%3d次 驱动类型%d", attempt_, base->GetMarketCode()));
}

// Sources that were only just started are no news. True when the market goes on all the same.
bool Opening::Complain(const std::string& failure, const std::string& details) {
    if (attempt_ > 1) TellOnce(failure, details);
    return attempt_ >= kLastAttempt;
}

// A market without a feed goes through its attempts all day.
void Opening::TellOnce(const std::string& failure, const std::string& details, int type) {
    if (toldFailures_.insert(failure).second)
        WriteLogFormat(type, "[%s]%s%s", run_.name, failure.c_str(), details.c_str());
}

void Opening::TakeFlofCodes() {
    const CQuoteDriver* const base = run_.engine.GetBaseDriver(run_.market);
    const std::vector<std::string> codes = base ? base->GetFlofCodes() : std::vector<std::string>();
    if (!run_.data.SetFlofCodes(codes) && !codes.empty())
        WriteLogFormat(kLogError, "[深圳]市场FLOF分类商品处理错误[%d]", static_cast<int>(codes.size()));
}

bool Opening::BeginAfresh() {
    if (BuildCodeTable()) {
        // Without the file they wait already, for a market that has begun before.
        if (run_.market != kHongKong && run_.engine.mdxInfo.Delete()) {
            run_.engine.sender.BroadcastStatus();
            TellTerminals(common::kLanFullInit);
        }
        return true;
    }
    if (MustEnd()) return false;

    if (attempt_ >= kLastAttempt) TellOnce("市场从文件初始化码表错误，或者原因少实时文件，文件市场时间不对");
    TellOnce("码表恢复失败，将再次启动");
    BackToStandby();
    run_.ShowState("行情驱动尚未到达");
    return false;
}

bool Opening::BuildCodeTable() {
    if (!run_.data.InitCodeTable()) return false;
    if (!run_.data.WriteNameTable()) WriteLogFormat(kLogWarning, "[%s]市场写码表错误", run_.name);
    hasNewTable_ = true;
    return true;
}

// Terminals that wait for "mdxinfo.dat" will read the market's new files; others have older ones.
void Opening::TellNewTable() {
    const bool isHongKong = run_.market == kHongKong;
    if (isHongKong) run_.engine.shared.owesHkNotice = true;
    // Who is told in vain only reads them once more.
    const auto hasInfo = [&] { return run_.engine.mdxInfo.Exists(); };
    if (!platform::AskServer(run_.engine.settings.DATA + "\\", hasInfo).value_or(true))
        run_.engine.shared.owesHkNotice = false;
    else if (!isHongKong)
        TellTerminals(common::kLanFullInit);
}

void Opening::TellOwedNotice(const common::CalendarTime& now) {
    const int othersStart = common::HhmmToMinutes(run_.engine.GetMarket(kShanghai)->startTime);
    if (run_.engine.shared.owesHkNotice && now.MinuteOfDay() >= othersStart + MdxInfoFile::kPatienceMinutes)
        TellTerminals(common::kLanOtherInit);
}

void Opening::TellTerminals(uint8_t what) {
    common::LanControl control = MakeControl(run_.engine.state);
    control.control = what;
    run_.engine.sender.BroadcastControl(control);
    run_.engine.shared.owesHkNotice = false;
}

void Opening::BackToStandby() {
    run_.Enter(MarketStage::kOpening);
    // The sources have been started, and the operator has been told.
    attempt_ = 1;
}

}  // namespace transcoder
