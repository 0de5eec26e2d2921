#include "Korvel/Base/RealTime/trade.h"

#include "Korvel/Base/RealTime/market_hours.h"
#include "PublicLibrary/EngineLib/UnitCode/Crypto/crypto.h"
#include "common/text.h"
#include "common/wire/relay_protocol.h"

namespace relay {

using common::Bytes;
using common::Format;

namespace {

constexpr const char* kRequestSource = "请求";
constexpr const char* kAnswerSource = "请求返回";

std::string TextOfServer(Bytes body) {
    constexpr size_t kMostBytes = 1023;
    return std::string(common::Cut(common::FieldText(common::TextOf(body)), kMostBytes));
}

}  // namespace

void CTrade::Send(uint8_t request, Bytes body) {
    request_ = request;
    isWaiting_ = true;
    answerAge_.Restart();
    sequence_ = comm_.SendRequest(link_, common::kMarketDataClass, request, body);
}

bool CTrade::IsAnswerLate() const {
    constexpr int kAnswerMillis = 30000;
    return isWaiting_ && answerAge_.GetMillis() > kAnswerMillis;
}

void CTrade::SendLogin(uint32_t link, const CBaseConfig& config) {
    link_ = link;
    isAfterClose_ = false;
    retries_ = 0;
    droppedSequence_.reset();
    pushes_.Clear();
    common::RelayLogin login{};
    common::SetText(login.user, config.user);
    common::SetText(login.password, config.password);
    login.driverKind = kind_.kind;
    login.market = kind_.market;
    login.version = kDriverVersion;
    login.subBuild = kSubBuildNumber;
    engine::MDes::EncryptEcb(common::RecordBytes(login), common::MutableRecordBytes(login),
                             common::BytesOf(config.key));
    Send(common::kRelayLogin, common::RecordBytes(login));
}

void CTrade::RequestMarketInfo() {
    if (retries_ == 0) host_.Log(common::kDriverInfo, kRequestSource, "请求%s市场信息...", kind_.marketName);
    Send(common::kRelayMarketInfo, common::RecordBytes(kind_.market));
}

void CTrade::RequestAfterClose() {
    isAfterClose_ = true;
    RequestTable(kFirstQuoteTable);
}

Outcome CTrade::OnResponse(const common::PackedFrame& head, Bytes body) {
    if (droppedSequence_ == engine::Result{head.sequence}) return Outcome::kGoOn;
    if (!isWaiting_ || head.subRequest != request_ || head.sequence != sequence_) {
        host_.Log(common::kDriverError, "OnResponse", "处理请求响应包错误,错误原因[子请求(%d)号错误]",
                  head.subRequest);
        return Outcome::kGoOn;
    }
    answerAge_.Restart();
    const uint16_t tag = head.result;
    if (common::IsRelayRefusal(tag)) return OnRefusal(body, static_cast<int16_t>(tag));
    switch (request_) {
        case common::kRelayLogin:
            RequestMarketInfo();
            return Outcome::kGoOn;
        case common::kRelayMarketInfo:
            return OnMarketInfo(body);
        case common::kRelayRegisterPushes:
            isWaiting_ = false;
            return Outcome::kRegistered;
        default:
            return OnTable(body, tag);
    }
}

Outcome CTrade::OnRefusal(Bytes body, int16_t tag) {
    const std::string reason = Format("失败 失败原因[%s:%d]", TextOfServer(body).c_str(), tag);
    if (request_ == common::kRelayLogin || request_ == common::kRelayMarketInfo ||
        request_ == common::kRelayRegisterPushes) {
        LogFailure(Format("%s请求(%d)%s", kind_.marketName, request_, reason.c_str()));
        return Outcome::kLeaveServer;
    }
    if (table_ != kCodeTable) return OnFaultyTable(reason);
    LogTableFailure(reason);
    return RetryCodeTable();
}

Outcome CTrade::OnFaultyTable(const std::string& reason) {
    LogTableFailure(reason);
    if (Table().isNeeded) return Outcome::kLeaveServer;
    droppedSequence_ = sequence_;
    // The next link may get it.
    if (table_ < kFirstDayTable) offered_.reset();
    return GoOnWithNextTable();
}

Outcome CTrade::RetryCodeTable() {
    constexpr int kMostInWorkingHours = 59, kMost = 600;
    isWaiting_ = false;
    const bool isEnough =
        retries_ >= kMost || (retries_ > kMostInWorkingHours && IsWorkingHours(center_.tables->market));
    ++retries_;
    if (!isEnough) return Outcome::kAskAgain;
    host_.Log(common::kDriverError, kAnswerSource, "请求错误且已经超过很多次，则切换服务器");
    return Outcome::kLeaveServer;
}

Outcome CTrade::OnMarketInfo(Bytes body) {
    common::ByteReader reader(body);
    common::DriverMarketInfo info{};
    const Bytes start = reader.Take(common::kRelayMarketInfoSize);
    std::ranges::copy(start, common::MutableRecordBytes(info).begin());
    const Bytes types = reader.Take(info.typeCount * sizeof(common::DriverMarketType));
    if (!reader.Ok() || reader.Left() > 0 ||
        !center_.tables->market.Set(info, CopyRecords<common::DriverMarketType>(types))) {
        host_.Log(common::kDriverError, kAnswerSource, "请求%s市场信息失败 长度错误%d", kind_.marketName,
                  static_cast<int>(body.size()));
        return Outcome::kLeaveServer;
    }
    offered_ = {info.date, info.codeCount, std::to_array(info.checkCode)};
    if (offered_ == loaded_)
        host_.Log(common::kDriverInfo, kRequestSource, "MAC值相同无需请求%s静态数据", kind_.marketName);
    RequestTable(kCodeTable);
    return Outcome::kGoOn;
}

const TableKind& CTrade::Table() const {
    return table_ < kTablesBeforeStocks.size() ? kTablesBeforeStocks[table_] : kind_.stocks;
}

void CTrade::RequestTable(size_t number) {
    table_ = number;
    received_ = 0;
    if (!isAfterClose_) Table().clear(center_);
    if (retries_ == 0)
        host_.Log(common::kDriverInfo, kRequestSource, "请求%s%s...", kind_.marketName, Table().name);
    RequestRest();
}

void CTrade::RequestRest() {
    asked_ = received_;
    Send(Table().request, common::RecordBytes(common::RelayTableRequest{kind_.market, received_}));
}

Outcome CTrade::OnTable(Bytes body, uint16_t tag) {
    if (const std::string fault = Store(body); !fault.empty()) return OnFaultyTable(fault);
    const bool isBetween = !common::EndsRelayTable(tag) && !common::AsksRelayDriverOn(tag);
    return isBetween && received_ > 0 ? Outcome::kGoOn : OnLastBlock(tag);
}

std::string CTrade::Store(Bytes body) {
    common::ByteReader reader(body);
    const uint16_t end = reader.Read<common::DriverFrame>().nextPosition;
    const Bytes records = reader.Take(reader.Left());
    if (!reader.Ok()) return Format("失败 长度错误%d", static_cast<int>(body.size()));
    if (records.size() % Table().recordSize != 0)
        return Format("失败 长度错误%d,不为整数个", static_cast<int>(records.size()));
    if (received_ + records.size() / Table().recordSize != end)
        return Format("收到不连续的数据,可能丢帧,请求位置[%d]最大位置[%d]", received_, end);
    CheckOrder(records);
    if (!Table().store(center_, records, isAfterClose_ ? &pushes_ : nullptr)) return "失败 数据错误";
    received_ = end;
    return {};
}

// Stocks stand in the order of their codes. One line for a block says enough.
void CTrade::CheckOrder(Bytes records) const {
    constexpr size_t kCodeSize = sizeof(common::IndexRecord::code);
    if (table_ != kTablesBeforeStocks.size() || isAfterClose_) return;
    int32_t previous = driverdata::CodeIndex::kAbsent;
    for (; !records.empty(); records = records.subspan(Table().recordSize)) {
        const std::string_view code = common::TextOf(records.first(kCodeSize));
        const int32_t position = center_.tables->names.FindCodePosition(code);
        if (previous >= 0 && position <= previous) {
            host_.Log(common::kDriverError, "个股快照更新",
                      "[%s]与码表顺序不符，可能附近有重复代码或其他问题 上一个位置[%d]，本次位置[%d]",
                      std::string(code).c_str(), previous, position);
            return;
        }
        previous = position;
    }
}

Outcome CTrade::OnLastBlock(uint16_t tag) {
    if (table_ == kCodeTable) {
        if (received_ > 0 && received_ == center_.tables->market.GetBlock().codeCount) return CompleteTable();
        if (received_ > asked_) {
            RequestRest();
            return Outcome::kGoOn;
        }
        LogTableFailure(Format("失败 个数%d与市场信息不符", received_));
        return RetryCodeTable();
    }
    if (common::EndsRelayTable(tag) || received_ == 0) return CompleteTable();
    if (received_ > asked_) {
        RequestRest();
        return Outcome::kGoOn;
    }
    return OnFaultyTable("失败 没有更多数据");
}

Outcome CTrade::CompleteTable() {
    if (table_ == kCodeTable) {
        center_.FindFirstStock();
        retries_ = 0;
    }
    host_.Log(common::kDriverInfo, kRequestSource, "请求%s%s完成,个数%d", kind_.marketName, Table().name,
              received_);
    return GoOnWithNextTable();
}

Outcome CTrade::GoOnWithNextTable() {
    size_t next = table_ + 1;
    if (next == kFirstStaticTable && loaded_ && offered_ == loaded_) next = kFirstDayTable;
    if (next == kFirstStaticTable) loaded_.reset();
    if (next == kFirstDayTable) loaded_ = offered_;
    if (next > kTablesBeforeStocks.size()) return Finish();
    RequestTable(next);
    return Outcome::kGoOn;
}

Outcome CTrade::Finish() {
    isWaiting_ = false;
    if (isAfterClose_) {
        pushes_.PushOut();
        host_.Log(common::kDriverInfo, kRequestSource, "%s本次收盘完毕", kind_.marketName);
        return Outcome::kCloseDone;
    }
    host_.Log(common::kDriverInfo, kRequestSource, "请求注册%s推送...", kind_.marketName);
    Send(common::kRelayRegisterPushes, common::RecordBytes(kind_.market));
    return Outcome::kGoOn;
}

void CTrade::LogTableFailure(const std::string& reason) {
    LogFailure(Format("请求%s%s%s", kind_.marketName, Table().name, reason.c_str()), Table().errorCode);
}

// A server that fails again and again is told of every half a minute.
void CTrade::LogFailure(const std::string& text, ErrorCode code) {
    constexpr int kPauseMillis = 30000;
    if (failedRequest_ == request_ && failureAge_.GetMillis() < kPauseMillis) return;
    failedRequest_ = request_;
    failureAge_.Restart();
    if (code == ErrorCode::kNone)
        host_.Log(common::kDriverError, kAnswerSource, "%s", text.c_str());
    else
        LogWithCode(host_, common::kDriverError, kAnswerSource, code, text);
}

}  // namespace relay
