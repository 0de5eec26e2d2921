#include "v5source/driver/source_driver.h"

#include "PublicLibrary/DriverData/driver_status.h"
#include "common/text.h"

namespace v5 {

using common::DriverFrameRequest;
using common::DriverFrameResult;
using driverdata::FrameRefusal;
using driverdata::FrameSource;
using engine::MLocalSection;

namespace {

constexpr uint16_t kLevel1SourceDriver = 0x2010;

}  // namespace

void SourceDriver::GetDriverBaseInfo(common::DriverBaseInfo& info) {
    info = {};
    info.market = host_.GetMarket();
    info.kind = kLevel1SourceDriver;
    common::SetText(info.name, kDriverName);
    common::SetText(info.description, common::Format("深证v5L1源驱动[VER:%s]",
                                                     driverdata::VersionText(kDriverVersion).c_str()));
    info.console = &console_;
}

std::shared_ptr<DriverWork> SourceDriver::GetWork() const {
    const MLocalSection hold(&section_);
    return work_;
}

std::shared_ptr<DriverWork> SourceDriver::ExchangeWork(std::shared_ptr<DriverWork> work) {
    const MLocalSection hold(&section_);
    return std::exchange(work_, std::move(work));
}

int32_t SourceDriver::BeginDriverWork(const common::DriverHostBlock& host, const std::string& settingsPath) {
    EndDriverWork();
    host_.SetBlock(host);
    const auto work = std::make_shared<DriverWork>(settingsPath, host_);
    // The host may call as soon as a thread tells it anything.
    ExchangeWork(work);
    const engine::Result result = work->Start();
    if (engine::Failed(result))
        ExchangeWork(nullptr);
    else
        startTime_ = engine::MDateTime::Now();
    return result;
}

int32_t SourceDriver::EndDriverWork() {
    if (const std::shared_ptr<DriverWork> work = ExchangeWork(nullptr)) work->Stop();
    return engine::kSuccess;
}

bool SourceDriver::IsWorking() const {
    const std::shared_ptr<DriverWork> work = GetWork();
    return work && work->store.IsReady();
}

int32_t SourceDriver::GetMarketInfo(const common::DriverTypeRoom* room,
                                    const common::DriverMarketInfoRequest* request) {
    const std::shared_ptr<DriverWork> work = GetWork();
    if (!room || !request || !request->info || !request->types) return -1;
    if (work && work->store.IsReady()) return work->store.GetDay()->market.CopyForHost(*room, *request);
    host_.Log(common::kDriverError, "GetMarketInfo", "取深圳源市场信息错误,错误原因[驱动无法对外服务]");
    return -1;
}

template <class Answer>
int32_t SourceDriver::AnswerFrom(const DriverFrameRequest* request, const void* result, Answer answer) const {
    constexpr int32_t kNotServing = -1, kBadClass = -2, kBadKind = -3;
    const std::shared_ptr<DriverWork> work = GetWork();
    if (!request || !result || !work || !work->store.IsReady()) return kNotServing;
    const std::shared_ptr<DayTables> day = work->store.GetDay();
    const FrameSource* const source =
        request->dataKind == common::kHolidayData ? &work->holidays : day->Find(request->dataKind);
    const FrameRefusal refusal = CheckFrameRequest(*request, source);
    if (refusal == FrameRefusal::kNone) return answer(*source);
    return refusal == FrameRefusal::kFrameClass ? kBadClass : kBadKind;
}

int32_t SourceDriver::GetDataFrameCount(const DriverFrameRequest* request, DriverFrameResult* result) {
    return AnswerFrom(request, result, [&](const FrameSource& source) {
        return CountFrames(source, host_.GetBlock(), *request, *result);
    });
}

int32_t SourceDriver::GetOneDataFrame(const DriverFrameRequest* request, DriverFrameResult* result) {
    return AnswerFrom(request, result, [&](const FrameSource& source) {
        return CopyFrame(source, host_.GetBlock(), *request, *result);
    });
}

void SourceDriver::GetDriverStatusInfo(common::DriverStatusInfo& status) const {
    status = {};
    status.version = kDriverVersion;
    status.market = host_.GetMarket();
    common::SetText(status.server, "深证v5L1FAST源驱动");
    const std::shared_ptr<DriverWork> work = GetWork();
    if (!work) return;
    const Serving serving = work->store.GetServing();
    status.marketState = static_cast<uint8_t>(serving);
    status.serverState = static_cast<int8_t>(serving);
    status.secondsSinceStart = startTime_.load().SecondsSince();
    DescribeMarket(*work->store.GetDay(), status);
    status.secondsSinceIndex = static_cast<uint32_t>(work->store.GetIndexAge().GetMillis() / 1000);
}

common::DriverNewStatusInfo SourceDriver::GetNewDriverStatusInfo() const {
    common::DriverNewStatusInfo status{};
    status.tag = common::DriverNewStatusInfo::kTag;
    status.version = kDriverVersion;
    status.market = host_.GetMarket();
    const std::shared_ptr<DriverWork> work = GetWork();
    if (!work) return status;
    status.marketState = status.isWorking = static_cast<uint8_t>(work->store.GetServing());
    status.startTime = startTime_.load().GetTime6();
    status.startDate = startTime_.load().GetDate8();
    status.resetTime = work->store.GetLoadTime().GetTime6();

    const std::shared_ptr<DayTables> day = work->store.GetDay();
    const bool isTrading = day->market.IsTradingTime();
    DescribeMarket(*day, status);
    if (isTrading) {
        status.millisSinceMarketTime = static_cast<uint32_t>(work->store.GetTimeAge().GetMillis());
        status.millisSinceIndex = static_cast<uint32_t>(work->store.GetIndexAge().GetMillis());
    }

    driverdata::DescribeLink(work->link.GetLinkStatus(), isTrading, status);
    return status;
}

}  // namespace v5
