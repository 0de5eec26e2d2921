#include "transcoder/net/upstream/upstream_client.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {
namespace {

using common::UpstreamFunction;

constexpr int kReceiveKilobytes = 1024;
constexpr int kMostReceiveKilobytes = 1 << 20;
constexpr PortSetting kRequestPort{.key = "SERVERPORT", .usual = 8001};
constexpr PortSetting kPushPort{.key = "PUSHPORT", .usual = 8002};

constexpr int kWaitMillis = 50;
constexpr int kMarketRetryMillis = 1000;
constexpr int kCodesRetryMillis = 500;
constexpr int kHeartbeatMillis = 20000;
constexpr int kSilenceMillis = 30000;

constexpr int kMorningEnd = 113000;
constexpr int kAfternoonBegin = 130000;
constexpr int kAfternoonEnd = 150000;

constexpr int kUnknownState = 0xFF;
// What CollectUnknownCodes gives for a table whose codes it has; below that it has not collected them.
constexpr int kCollectedBefore = -1;
// What a decoder's failure and a frame with an impossible number have as codes in the log.
constexpr int kBadData = -1;
constexpr int kBadSequence = -8888;

enum Progress { kLinked = 1, kReceived = 2 };

// YYYYMMDD and HHMMSS.
int Today() { return platform::WallTime().Date8(); }
int Now() { return platform::WallTime().Time6(); }

// As the log tells a message's kind.
std::string ProtocolOf(uint8_t family, UpstreamFunction function) {
    return common::Format("%02X_%02X", family, static_cast<int>(function));
}
std::string ProtocolOf(UpstreamFunction function) { return ProtocolOf(common::kUpstreamFamily, function); }

// What the log says of the quotes in a message; null for one without quotes.
const char* QuotesOf(UpstreamFunction function) {
    using enum UpstreamFunction;
    switch (function) {
        case kIndexesL1:
        case kIndexesL2:
            return "请求指数";
        case kStocksL1:
        case kStocksL2:
        case kSnapshotsL1:
        case kSnapshotsL2:
            return "请求商品";
        case kIndexPushL1:
        case kIndexPushL2:
            return "推送指数";
        case kSnapshotPushL1:
        case kSnapshotPushL2:
            return "推送商品";
        default:
            return nullptr;
    }
}

}  // namespace

UpstreamClient::UpstreamClient(MarketHost& host, const UpstreamKind& kind, Level2Pushes* pushes,
                               common::HttpInit httpInit)
    : CQuoteDriver(host),
      level2_(pushes ? std::make_unique<Level2Store>(host, *pushes, kind.market, kind.name, quotes_)
                     : nullptr),
      kind_(kind),
      decoder_(host, quotes_, kind.upstreamMarket, level2_.get()),
      receiveKilobytes_(
          std::clamp(ReadIntegerSetting(kSettingsFile, kMainSection, kind.receiveKey, kReceiveKilobytes), 1,
                     kMostReceiveKilobytes)),
      requests_(kind.name, kind.section, kRequestPort, receiveKilobytes_ * 1024, httpInit),
      pushes_(kind.name, kind.section, kPushPort, receiveKilobytes_ * 1024, httpInit) {
    marketCode_ = kind.sourceCode;
    isEnabled_ = ReadIntegerSetting(kSettingsFile, kind.section, "Enable", 1) != 0;
    WriteLogFormat(kLogSystem, "[%s]系统缓存空间大小(%d)KB", kind.name, receiveKilobytes_);
}

bool UpstreamClient::Start() {
    if (isStarted_) return true;
    readiness_.Set({});
    marketTime_ = Now();
    if (level2_) level2_->BeginDay();
    return isStarted_ = isEnabled_ && !Failed(thread_.Start(kind_.threadName, [this] { Run(); }));
}

bool UpstreamClient::Stop() {
    if (!isStarted_) return true;
    thread_.End();
    DropLinks();
    if (level2_) level2_->SaveTicks();
    isStarted_ = false;
    return true;
}

int UpstreamClient::ReloadIndexAndStocks() {
    isReloadWanted_ = true;
    return common::kSuccess;
}

void UpstreamClient::Run() {
    if (level2_) level2_->BeginRun();
    centreState_ = kUnknownState;
    awaitsFirstTables_ = true;
    while (!platform::StopRequested()) Pass();
}

void UpstreamClient::Pass() {
    thread_.CheckPoint();
    HoldLinks();
    AskForNext();
    ServeReload();
    thread_.SetExtraData(kLinked);
    Receive();
    thread_.SetExtraData(kReceived);
    Watch();
    readiness_.TellConnected();
    CollectCodes();
}

// The request link is closed while the pushes come.
void UpstreamClient::HoldLinks() {
    if (!pushes_.IsConnected()) isRegistered_ = false;
    const bool hasRequests = isRegistered_ || requests_.IsConnected();
    // Others take the market over at once, not when a server is found again.
    if (!hasRequests || !pushes_.IsConnected()) readiness_.SetQuotes(0);
    if (!hasRequests) {
        isLoggedIn_ = false;
        if (!ConnectWhenDue(requests_, "请求端口", "请求链路")) return;
    }
    if (!pushes_.IsConnected()) ConnectWhenDue(pushes_, "数据推送端口", "推送链路");
}

bool UpstreamClient::ConnectWhenDue(CUpstreamUnit& link, const char* port, const char* name) {
    if (!link.IsConnectDue()) return false;
    Show(common::Format("正在连接%s", port).c_str());
    Tell(common::Format("开始重新连接%s", name).c_str());
    return link.Connect();
}

void UpstreamClient::AskForNext() {
    if (isRegistered_ || !requests_.IsConnected() || !pushes_.IsConnected()) return;
    // A new login would empty the tables to which the pushes belong.
    if (pushes_.Awaits(UpstreamFunction::kRegister)) return;
    if (!isLoggedIn_) {
        if (!requests_.Awaits(UpstreamFunction::kLogin)) LogIn();
    } else if (HasTables()) {
        Register();
    }
}

void UpstreamClient::LogIn() {
    Show("正在登录");
    Tell("开始登录");
    common::UpstreamLogin login;
    common::SetText(login.user, requests_.User().substr(0, sizeof(login.user) - 1));
    common::SetText(login.password, requests_.Password().substr(0, sizeof(login.password) - 1));
    requests_.Ask(UpstreamFunction::kLogin, common::RecordBytes(login));
    WriteLog(kLogEvent, "请求登录");
}

void UpstreamClient::Register() {
    Show("正在注册数据推送");
    Tell("开始注册推送请求");
    pushes_.Ask(UpstreamFunction::kRegister, common::RecordBytes(registration_));
}

void UpstreamClient::ServeReload() {
    const bool isWanted = isReloadWanted_.exchange(false);
    if (!isWanted || !requests_.IsConnected() || !isLoggedIn_ || !HasTables()) return;
    AskForIndexes();
    AskForSnapshots();
}

void UpstreamClient::AskForTable(UpstreamFunction function) {
    requests_.Ask(function, common::RecordBytes(kind_.upstreamMarket));
}

void UpstreamClient::AskForPage(UpstreamFunction function, int start) {
    const common::UpstreamPage page{kind_.upstreamMarket, static_cast<uint16_t>(start)};
    requests_.Ask(function, common::RecordBytes(page));
}

void UpstreamClient::AskForIndexes() {
    TellOfLevel2("获取指数实时数据");
    AskForTable(kind_.indexes);
}

void UpstreamClient::AskForStocks(int start) {
    pageStart_ = start;
    AskForPage(kind_.stocks, start);
}

void UpstreamClient::AskForSnapshots() {
    if (level2_)
        requests_.Ask(kind_.snapshots);
    else
        AskForTable(kind_.snapshots);
}

void UpstreamClient::Receive() {
    platform::SocketWait waits[] = {{.socket = requests_.Socket(), .read = true},
                                    {.socket = pushes_.Socket(), .read = true}};
    platform::WaitForSockets(waits, kWaitMillis);
    if (waits[0].canRead) TakeFrames(requests_);
    if (waits[1].canRead) TakeFrames(pushes_);
}

void UpstreamClient::TakeFrames(CUpstreamUnit& link) {
    link.Receive();
    for (common::Bytes frame; link.NextFrame(frame);) TakeFrame(link, frame);
}

void UpstreamClient::TakeFrame(CUpstreamUnit& link, common::Bytes frame) {
    common::ByteReader reader(frame);
    const auto head = reader.Read<common::UpstreamReplyHead>();
    // The answers to heartbeats.
    if (head.family == 0) return;
    if (head.family != common::kUpstreamFamily) {
        WriteLogFormat(kLogWarning, "[%s]收到不正确的帧类型,协议号[%s],长度[%zu],编号[%d],返回码[%d]",
                       kind_.name, ProtocolOf(head.family, head.function).c_str(), frame.size(),
                       head.sequence, head.status);
        return;
    }
    const UpstreamMessage message{head.function, head.sequence, head.status, reader.Take(reader.Left())};
    const int error = head.sequence < common::kUpstreamPushEnd ? head.status : kBadSequence;
    const bool isAnswer = link.TakeAnswer(message.function, error < 0 || message.IsLastFrame());
    if (error < 0)
        TakeError(message.function, error, isAnswer);
    else
        TakeMessage(message);
}

void UpstreamClient::TakeError(UpstreamFunction function, int error, bool isAnswer) {
    if (isAnswer && function == kind_.stocks && error == common::kNoSuchPage) return EndStocks();
    WriteLogFormat(kLogWarning, "[%s]收到错误的数据帧,协议号[%s],错误代码[%d]%s", kind_.name,
                   ProtocolOf(function).c_str(), error,
                   function == UpstreamFunction::kLogin ? ",登录被拒绝,请查用户名和密码" : "");
    if (function == UpstreamFunction::kMarketInfo) {
        platform::Sleep(kMarketRetryMillis);
        AskForTable(UpstreamFunction::kMarketInfo);
    } else if (function == UpstreamFunction::kRegister) {
        DropLinks();
    } else if (isAnswer && function != UpstreamFunction::kPrefixes && function != kind_.indexes) {
        // There are no quotes without it.
        requests_.Close();
    }
}

void UpstreamClient::TakeMessage(const UpstreamMessage& message) {
    if (!message.IsReply()) {
        readiness_.SetQuotes(marketDate_);
        silentSince_ = platform::TickMillis();
    }
    switch (message.function) {
        case UpstreamFunction::kLogin:
            return TakeLogin(message.data);
        case UpstreamFunction::kMarketInfo:
            return TakeMarket(message.data);
        case UpstreamFunction::kRegister:
            return TakeRegistration(message.status);
        case UpstreamFunction::kMarketTimePush:
            return TakeMarketTime(message.data);
        default:
            return TakeQuotes(message.function, decoder_.Take(message));
    }
}

void UpstreamClient::TakeLogin(common::Bytes data) {
    common::ByteReader reader(data);
    const auto reply = reader.Read<common::UpstreamLoginReply>();
    if (!reader.Ok()) return TakeError(UpstreamFunction::kLogin, kBadData, true);
    registration_.blockSize = sizeof(registration_.block);
    std::ranges::copy(reply.block, registration_.block);
    registration_.market = kind_.upstreamMarket;
    isLoggedIn_ = true;
    readiness_.Set({});
    Show("登录成功");
    Tell("登录成功");
    AskForTable(UpstreamFunction::kMarketInfo);
}

void UpstreamClient::TakeMarket(common::Bytes data) {
    const std::optional<common::UpstreamMarket> market = decoder_.TakeMarket(data);
    if (!market) WriteLogFormat(kLogWarning, "[%s]返回市场信息数据错误,处理返回码(%d)", kind_.name, kBadData);
    if (!market || !IsReadyForToday(*market)) return requests_.Close();
    marketDate_ = static_cast<int>(market->date);
    WriteLogFormat(kLogSystem, "[%s]获得市场信息成功, 商品数[%d]", kind_.name, market->codeCount);
    AskForTable(kind_.codes);
}

bool UpstreamClient::IsReadyForToday(const common::UpstreamMarket& market) {
    const int date = static_cast<int>(market.date);
    if (date != Today()) {
        WriteLog(kLogError, common::Format(kind_.otherDate, date));
        return false;
    }
    const int before = std::exchange(centreState_, market.state);
    if (!level2_ || before != 0 || market.state == 0) return true;
    WriteLogFormat(kLogError, "[%s]数据中心初始化,行情日期[%d],原状态[%d],现状态[%d]", kind_.name, date,
                   before, market.state);
    return false;
}

void UpstreamClient::TakeQuotes(UpstreamFunction function, const TakenMessage& taken) {
    if (taken.taken == Taken::kUnknown)
        WriteLogFormat(kLogWarning, "[%s]收到不能处理的帧类型,协议号[%s]", kind_.name,
                       ProtocolOf(function).c_str());
    if (taken.taken == Taken::kBad) return TakeBadData(function);
    if (taken.taken != Taken::kDone) return;
    quotedAt_ = Now();
    if (function == kind_.codes) return EndCodes();
    if (function == kind_.indexes) return TellOfLevel2("请求指数实时数据完成");
    if (function == kind_.stocks) return EndPage(taken.nextStart);
    if (function != kind_.snapshots) return;
    TellOfLevel2("请求商品实时数据完成");
    EndTables();
}

void UpstreamClient::TakeBadData(UpstreamFunction function) {
    if (function == kind_.codes) {
        WriteLogFormat(kLogWarning, "[%s]返回市场码表%s数据错误,处理返回码[%d]", kind_.name,
                       level2_ ? "" : "错误", kBadData);
        return requests_.Close();
    }
    const char* const quotes = QuotesOf(function);
    if (!quotes) return;
    WriteLogFormat(kLogWarning, "[%s]处理%s实时数据发生错误代码[%d]", kind_.name, quotes, kBadData);
    DropLinks();
}

void UpstreamClient::EndCodes() {
    if (decoder_.CodeCount() == 0) {
        WriteLog(kLogWarning, kind_.noCodes);
        platform::Sleep(kCodesRetryMillis);
        return AskForTable(kind_.codes);
    }
    if (level2_) {
        Tell("获取上海前缀数据");
        AskForPage(UpstreamFunction::kPrefixes, 0);
    }
    AskForIndexes();
    TellOfLevel2("获取商品实时数据");
    AskForStocks(0);
}

void UpstreamClient::EndPage(int nextStart) {
    if (nextStart > pageStart_) return AskForStocks(nextStart);
    WriteLogFormat(kLogWarning, "[%s]商品实时数据的下一起始位置[%d]不大于[%d],断开请求链路", kind_.name,
                   nextStart, pageStart_);
    requests_.Close();
}

// There was no further page.
void UpstreamClient::EndStocks() {
    if (pageStart_ == 0) {
        WriteLogFormat(kLogSystem, "[%s]使用协议号[%s]请求个股快照", kind_.name,
                       ProtocolOf(kind_.snapshots).c_str());
        return AskForSnapshots();
    }
    WriteLogFormat(kLogSystem, "[%s]协议号[%s]请求商品实时数据完成", kind_.name,
                   ProtocolOf(kind_.stocks).c_str());
    EndTables();
}

void UpstreamClient::EndTables() {
    readiness_.SetCodeTable(marketDate_);
    collectsCodes_ = true;
    if (std::exchange(awaitsFirstTables_, false)) readiness_.SetQuotes(marketDate_);
}

void UpstreamClient::TakeRegistration(int status) {
    isRegistered_ = true;
    requests_.Close();
    silentSince_ = heartbeatDueAt_ = platform::TickMillis();
    Show("注册推送请求完成");
    WriteLogFormat(kLogSystem, "[%s]注册推送请求完成,返回注册码[%d]", kind_.name, status);
    // No push comes soon then.
    const int now = Now();
    if ((now > kMorningEnd && now < kAfternoonBegin) || now > kAfternoonEnd)
        readiness_.SetQuotes(marketDate_);
}

void UpstreamClient::TakeMarketTime(common::Bytes data) {
    const std::optional<common::UpstreamMarketTime> time = decoder_.FindMarketTime(data);
    if (!time) return;
    marketTime_ = level2_ ? static_cast<int>(time->time) : Now();
    const int date = static_cast<int>(time->date);
    const int before = std::exchange(quoteState_, time->state);
    if (date == Today() && (before != 0 || time->state == 0)) {
        marketDate_ = date;
        return;
    }
    WriteLogFormat(kLogWarning, "[%s]上级初始化断开连接,本地日期[%d]行情日期[%d]行情状态[%d]", kind_.name,
                   Today(), date, time->state);
    DropLinks();
}

void UpstreamClient::Watch() {
    if (requests_.IsOverdue() || pushes_.IsOverdue()) {
        WriteLogFormat(kLogWarning, "[%s]请求超时没有应答,断开链路", kind_.name);
        DropLinks();
    }
    if (!isRegistered_) return;
    const uint64_t now = platform::TickMillis();
    // Silence counts from the beginning of a period.
    if (!ArePushesDue()) silentSince_ = now;
    if (now - silentSince_ > kSilenceMillis) {
        Tell("接收推送超时,断开推送链路");
        return pushes_.Close();
    }
    if (now < heartbeatDueAt_) return;
    heartbeatDueAt_ = now + kHeartbeatMillis;
    pushes_.SendHeartbeat();
}

// The afternoon's last are those of the closing call, and repos trade on. No push tells that it is the last:
// behind them all tables are asked for once more, so that a server which hangs then is noticed.
bool UpstreamClient::ArePushesDue() const {
    const int now = Now();
    const bool isAfternoon = now >= kAfternoonBegin && (now < kAfternoonEnd || quotedAt_ < kAfternoonEnd);
    return isAfternoon || (now >= kind_.firstPush && now <= kMorningEnd);
}

// Until the base driver has its codes, there is nothing to compare with.
void UpstreamClient::CollectCodes() {
    if (!collectsCodes_) return;
    const int count = CollectUnknownCodes(kind_.market);
    if (count < kCollectedBefore) return;
    collectsCodes_ = false;
    const int codes = decoder_.CodeCount();
    if (count == kCollectedBefore)
        WriteLogFormat(kLogSystem, "[%s]获得名称代码表, 共计[%d]支商品 补集已经构建成功", kind_.name, codes);
    else
        WriteLogFormat(kLogSystem, "[%s]获得名称代码表, 共计[%d]支商品 共[%d]支补集的商品", kind_.name, codes,
                       count);
}

void UpstreamClient::DropLinks() {
    requests_.Close();
    pushes_.Close();
    isRegistered_ = false;
}

void UpstreamClient::Show(const char* text) {
    if (level2_) host_.SetMarketStatus(kDriverStateText, std::string(kind_.name) + text);
}

void UpstreamClient::Tell(const char* text) const { WriteLogFormat(kLogSystem, "[%s]%s", kind_.name, text); }

void UpstreamClient::TellOfLevel2(const char* text) const {
    if (level2_) Tell(text);
}

}  // namespace transcoder
