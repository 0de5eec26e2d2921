#include "transcoder/app/engine/data_proc.h"

#include <utility>

#include "platform/clock.h"
#include "transcoder/app/engine/closing.h"
#include "transcoder/market/source/hong_kong_source.h"

namespace transcoder {

namespace {

constexpr int kPassMillis = 15;
constexpr int kListenMillis = 200;
// The other transcoder takes the market with one of its next attempts.
constexpr int kMakeWayMillis = 3 * Opening::kAttemptMillis;

}  // namespace

CDataProc::CDataProc(CDataEngine& engine, int market)
    : lock_(engine, market), m_Market(engine, market), run_{engine, m_Market, lock_, market} {
    const auto beat = [this] {
        lock_.Beat();
        if (lock_.IsHeld() || opening_.IsWaiting()) engine_.BroadcastStatusWhenDue();
    };
    m_Market.GetPacing().SetDuties(beat, [this] { return IsWithdrawn(); });
}

bool CDataProc::Start() {
    m_Market.GetPacing().SetThread(&thread_);
    return !Failed(thread_.Start(common::Format("MainProc_%d", run_.market + 1), [this] { MainProc(); }));
}

void CDataProc::MainProc() {
    WriteLog(kLogSystem, "开启转码机");
    while (!platform::StopRequested()) {
        Pass();
        thread_.CheckPoint();
    }
    engine_.state.isWithinHours[run_.market] = false;
}

void CDataProc::Pass() {
    m_Market.ServeRequests();
    const common::CalendarTime now = platform::WallTime();
    AnswerTakeOver(now.Hhmm());
    const DayFacts facts = GatherFacts(now);
    engine_.state.isWithinHours[run_.market] = IsWithinHours(facts);
    TellQuotes(facts);
    if (run_.market == kHongKong)
        opening_.TellOwedNotice(now);
    else if (!facts.isListening && IsInfoDue())
        WriteOwedInfo();
    CarryOut(NextAction(facts), now);
    run_.Pause(facts.isListening ? kListenMillis : kPassMillis);
}

// It makes its files, or will do so as soon as its source brings no more new codes. Without any quotes it may
// take all day, and nobody waits for it.
bool CDataProc::IsHongKongOpening() const {
    const CMarketData& market = *engine_.GetMarket(kHongKong);
    if (market.state != MarketState::kStandby) return market.state == MarketState::kInitialising;
    if (engine_.shared.standsBy[kHongKong]) return false;
    const CQuoteDriver* const source = engine_.GetBaseDriver(kHongKong);
    return platform::WallTime().Hhmm() >= market.startTime && source && source->IsWorking();
}

// Terminals read the files of all markets as soon as they have "mdxinfo.dat".
bool CDataProc::IsInfoDue() const {
    bool areFilesReady = true;
    bool isMaking = false;
    bool isOpen = false;
    for (int market = 0; market < engine_.settings.MarketCount(); ++market) {
        const MarketState state = engine_.GetMarket(market)->state;
        if (state == MarketState::kTrading && engine_.state.lacksInfoFile[market]) return false;
        areFilesReady &= market == kHongKong ? !IsHongKongOpening() : state == MarketState::kTrading;
        if (market == kHongKong) continue;
        isMaking |= state == MarketState::kInitialising;
        isOpen |= state == MarketState::kTrading;
    }
    // There would be nothing to read.
    if (isMaking && !isOpen) return false;
    return engine_.mdxInfo.IsDue(areFilesReady);
}

// Another transcoder that has both markets writes its own. One that has the other market doesn't know that
// the file is missing.
void CDataProc::WriteOwedInfo() {
    const bool wasHeld = lock_.IsHeld();
    if (wasHeld ? lock_.IsLost() : lock_.IsRefused() || !lock_.Take()) {
        const auto& standsBy = engine_.shared.standsBy;
        if (standsBy[kShanghai] && standsBy[kShenzhen]) engine_.mdxInfo.Forget();
        return;
    }
    engine_.mdxInfo.WriteOwed();
    if (!wasHeld) lock_.Release();
}

bool CDataProc::IsWithdrawn() const {
    return engine_.broadcast.MDXMODE == WorkMode::kHotStandby &&
           (engine_.state.g_nStandbyState != kStandbyRunning || takeOvers_ != engine_.shared.takeOvers);
}

// For all markets, by whichever sees the request first.
void CDataProc::AnswerTakeOver(int hhmm) {
    std::atomic<int>& standby = engine_.state.g_nStandbyState;
    if (standby != kStandbyTakeOver) return;
    const std::scoped_lock hold(engine_.shared.takeOverLock);
    if (standby != kStandbyTakeOver) return;
    bool isNeeded = false;
    for (int market = 0; market < engine_.settings.MarketCount(); ++market) {
        const CMarketData& data = *engine_.GetMarket(market);
        // From the end time on a living partner is silent too: it is writing the history.
        isNeeded |= hhmm >= data.startTime && hhmm < data.endTime;
    }
    if (isNeeded) ++engine_.shared.takeOvers;
    // Unless the partner has been heard meanwhile.
    int asked = kStandbyTakeOver;
    standby.compare_exchange_strong(asked, isNeeded ? kStandbyRunning : kStandbyListening);
}

// To the other transcoders on the data tree, and to those who judge a partner by what they hear.
void CDataProc::TellQuotes(const DayFacts& facts) {
    const bool isWithinHours = IsWithinHours(facts);
    const bool isDue = isWithinHours || facts.state == MarketState::kTrading;
    lock_.TellQuotes(isDue && engine_.drivers.HasQuotes(run_.market));
    // A day whose last quotes we lack is better closed by a partner.
    engine_.state.soleQuotes[run_.market] =
        isWithinHours || lock_.HasQuotes() ? lock_.GetSoleQuotes() : SoleQuotes::kNone;
}

DayFacts CDataProc::GatherFacts(const common::CalendarTime& now) {
    const EngineState& state = engine_.state;
    const WorkMode mode = engine_.broadcast.MDXMODE;
    const bool isListening = mode == WorkMode::kHotStandby && state.g_nStandbyState != kStandbyRunning;
    const bool mayOwe = !isListening && m_Market.state == MarketState::kStandby;
    return {.date = now.Date8(),
            .time = now.Hhmm(),
            .startTime = m_Market.startTime,
            .endTime = m_Market.endTime,
            .mode = mode,
            .isListening = isListening,
            .isTakenOver = takeOvers_ != engine_.shared.takeOvers,
            .isPartnerInSession = state.g_nPartnerState == kPartnerInSession,
            .isLockLost = lock_.IsLost(),
            .isWanted = lock_.IsWanted(),
            .state = m_Market.state,
            .dataDate = m_Market.Clock().Date(),
            .openedDate = openedDate_,
            .checkedDate = checkedDate_,
            .isHoliday = state.g_bHoliday[run_.market],
            .isClosedByClock = isClosedByClock_,
            .learnsByListening = run_.market == kHongKong,
            .areDriversStarted = areDriversStarted_,
            .isAttemptDue = opening_.IsDue(),
            .flushCount = session_ ? session_->GetFlushCount() : 0,
            .awaitsLastQuotes = session_ && session_->AwaitsLastQuotes(),
            .owedDate = mayOwe ? owedDay_.Find(now.Date8()) : 0,
            .isWorkDue = owedDay_.IsDue()};
}

void CDataProc::CarryOut(DayAction action, const common::CalendarTime& now) {
    switch (action) {
        case DayAction::kRest:
            break;
        case DayAction::kCheckHoliday:
            CheckHoliday(now.Date8());
            break;
        case DayAction::kOpen:
            return GoOnAfter(opening_.Attempt());
        case DayAction::kInitialise:
            return GoOnAfter(opening_.Initialise());
        case DayAction::kTrade:
            session_->Pass(now);
            break;
        case DayAction::kClose:
            if (CloseForNow(run_, *session_)) {
                session_->AwaitLastQuotes();
                break;
            }
            owedDay_.TakeClose(CloseMarket(run_));
            areDriversStarted_ = false;
            isClosedByClock_ = true;
            break;
        case DayAction::kForceClose:
            owedDay_.TakeClose(ForceClose(run_));
            areDriversStarted_ = isClosedByClock_ = false;
            break;
        case DayAction::kIgnoreForcedClose:
            m_Market.state = MarketState::kStandby;
            break;
        case DayAction::kWorkOwedDay:
            owedDay_.Work(OwedDay::Pauses::kKept);
            break;
        case DayAction::kHurryOwedDay:
            owedDay_.Work(OwedDay::Pauses::kSkipped);
            break;
        case DayAction::kSettleOwedDay:
            if (!opening_.LoadCategories() || !owedDay_.Settle()) opening_.PutOff();
            break;
        case DayAction::kStandDown:
            StandDown();
            break;
        case DayAction::kListenEarly:
            areDriversStarted_ = opening_.ListenEarly();
            break;
        case DayAction::kStartListening:
            return StartListening();
        case DayAction::kListen:
            DropHkAdditions();
            break;
        case DayAction::kStopListening:
            StopListening();
            break;
    }
}

void CDataProc::CheckHoliday(int date) {
    checkedDate_ = date;
    opening_.Reset();
    WriteLogFormat(kLogSystem, "[%s]市场开始解析当日是否为节假日", run_.name);
    const bool isHoliday = engine_.IsHoliday(run_.market);
    engine_.state.g_bHoliday[run_.market] = isHoliday;
    WriteLogFormat(kLogSystem, "[%s]市场[%d]%s节假日", run_.name, date, isHoliday ? "是" : "不是");
    if (run_.market == kShanghai && engine_.settings.ShDrvMode == 1)
        WriteLogFormat(kLogSystem, "[上海]市场使用%s行情",
                       engine_.settings.EnableMKTDT ? "MKTDT" : "SHOW2003");
    engine_.state.g_TrafficStats.notices = 0;
    if (!isHoliday) return;
    run_.ShowState("休息日");
    engine_.sender.SetMarketFlag(run_.market, MarketFlag::kStandby);
    // A rehearsal is no day of its own.
    StopListening();
}

void CDataProc::GoOnAfter(bool isReady) {
    if (isReady) return EnterSession();
    if (m_Market.state != MarketState::kStandby) return;
    if (lock_.IsRefused()) return AwaitOther();
    // Nothing is begun yet: if another transcoder has its sources, let it have the market.
    lock_.Release();
}

// Another transcoder has the market, and makes way when it has no quotes and we have.
void CDataProc::AwaitOther() {
    if (engine_.state.isWithinHours[run_.market] && !lock_.HasOtherQuotes()) {
        if (!areDriversStarted_) StartListening();
        return DropHkAdditions();
    }
    // It writes what is heard from now on. Only in hot standby it may be one that hangs.
    if (engine_.broadcast.MDXMODE != WorkMode::kHotStandby) StopListening();
}

void CDataProc::EnterSession() {
    session_.emplace(run_);
    if (run_.market != kHongKong) engine_.mdxInfo.Owe();

    run_.ShowState(common::Format("%s盘中状态", run_.name));
    const std::string text = common::Format("%s市场进入盘中状态", run_.name);
    WriteLog(kLogSystem, text);
    engine_.window.ShowStatusText(text);
    m_Market.state = MarketState::kTrading;
    engine_.sender.SetMarketFlag(run_.market, MarketFlag::kInSession);
    m_Market.StartIdxMsgRead();
    areDriversStarted_ = true;
    openedDate_ = m_Market.Clock().Date();
    if (engine_.options.g_bTestMode || platform::WallTime().Hhmm() < m_Market.endTime)
        m_Market.MarkSession(engine_.options.g_bTestMode ? SessionKind::kTest : SessionKind::kDay);
}

void CDataProc::StandDown() {
    takeOvers_ = engine_.shared.takeOvers;
    engine_.shared.standsBy[run_.market] = true;
    const bool isLost = lock_.IsLost();
    const bool isWanted = lock_.IsWanted();
    if (isLost || isWanted) {
        const std::string text = common::Format(
            isWanted ? "%s市场没有行情,让给有行情的另一转码机" : "%s市场已由另一转码机接管", run_.name);
        WriteLog(kLogWarning, text);
        engine_.window.ShowStatusText(text);
    }
    // What is cached now would later be written over the partner's files.
    if (!isLost) m_Market.CloseRealtimeFiles();
    m_Market.LeaveFiles();
    if (lock_.IsHeld()) lock_.Release();
    m_Market.state = MarketState::kStandby;
    // Without quotes it waits for them, as before an opening.
    engine_.sender.SetMarketFlag(run_.market, isWanted ? MarketFlag::kOpening : MarketFlag::kStandby);
    run_.ClearReady();
    run_.ShowState("待机状态");
    openedDate_ = 0;
    owedDay_.Forget();
    opening_.Reset();
    if (isWanted) opening_.PutOff(kMakeWayMillis);
}

void CDataProc::StartListening() {
    if (!opening_.StartListening()) return;
    areDriversStarted_ = true;
    m_Market.StartIdxMsgRead();
    run_.ShowState("监听状态");
}

void CDataProc::StopListening() {
    if (!std::exchange(areDriversStarted_, false)) return;
    engine_.drivers.StopMarketDrivers(run_.market, StopKind::kSuspend);
    DropHkAdditions();
}

// The partner has written them; after a take-over they would come a second time.
void CDataProc::DropHkAdditions() {
    if (run_.market != kHongKong) return;
    auto* const source = dynamic_cast<HongKongSource*>(engine_.GetBaseDriver(kHongKong));
    if (!source) return;
    for (common::HkBrokerQueue brokers; source->PopHkQuoteAddition(brokers);) continue;
    for (common::HkStaticAddition statics; source->PopHkStaticAddition(statics);) continue;
    for (common::HkTickPacket ticks; source->PopHkTick(ticks);) continue;
}

}  // namespace transcoder
