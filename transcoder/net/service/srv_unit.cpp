#include "transcoder/net/service/srv_unit.h"

#include <algorithm>
#include <utility>

#include "platform/notices.h"
#include "platform/process.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

constexpr int kConnectionsOfUnit = 4;
constexpr int kMostDataUnits = 16;
constexpr int kMostComUnits = 512;
constexpr int kComUnitsOfDataUnit = 64;

// The push port's steps are numbered from here on.
constexpr int kPushPortSteps = 100;

bool Listen(ServicePort& port, int number, int firstStep) {
    const ServicePort::Step step = port.Listen(static_cast<uint16_t>(number));
    if (step == ServicePort::Step::kDone) return true;
    constexpr const char* kFailure = "启动数据服务模块失败,无法开启监听端口";
    const std::string why =
        common::Format(",端口[%d]: %s", number, NumberAndWords(port.ListenFailure()).c_str());
    WriteLogFormat(kLogError, "%s(%d)%s", kFailure, firstStep + static_cast<int>(step), why.c_str());
    if (step == ServicePort::Step::kBind) platform::ShowMessage("错误", kFailure + why);
    return false;
}

bool StartThreads(ServicePort& port, const ServicePort::Limits& limits) {
    if (port.Start(limits)) return true;
    WriteLog(kLogError, "启动数据服务模块失败,无法开启监听线程");
    return false;
}

}  // namespace

ServiceSettings::Places ServiceSettings::TerminalPlaces(int openFileLimit) const {
    const bool hasMostUnits = ComUnitCount == DataUnitCount * kComUnitsOfDataUnit;
    return std::ranges::min({Places{MaxConnect, "[Service]MaxConnect"},
                             {ComUnitCount * kConnectionsOfUnit,
                              hasMostUnits ? "[Service]DataUnitCount" : "[Service]ComUnitCount"},
                             {std::max(openFileLimit / 4, 1), "ulimit -n"}},
                            {}, &Places::count);
}

ServiceSettings ReadServiceSettings() {
    const auto read = [](const char* key, int usual, int most) {
        return std::clamp(ReadIntegerSetting(kSettingsFile, "Service", key, usual), 1, most);
    };
    ServiceSettings settings;
    settings.Port = read("Port", settings.Port, UINT16_MAX - 1);
    settings.DataUnitCount = read("DataUnitCount", settings.DataUnitCount, kMostDataUnits);
    settings.ComUnitCount = read("ComUnitCount", settings.ComUnitCount,
                                 std::min(kMostComUnits, settings.DataUnitCount * kComUnitsOfDataUnit));
    settings.MaxConnect = read("MaxConnect", settings.MaxConnect, INT32_MAX);
    return settings;
}

CSrvUnit::CSrvUnit(const ServiceSources& sources, uint32_t customerNumber)
    : settings_(ReadServiceSettings()),
      service_(sources, customerNumber),
      queries_([this](TerminalRequest& request) { return service_.DoRequest(queries_, request); }),
      pushes_([this](TerminalRequest& request) { return service_.DoRequest(pushes_, request); }),
      level2Push_(sources, pushes_) {}

bool CSrvUnit::Start(bool overSpx) {
    if (isRunning_) return true;
    service_.SetOverSpx(overSpx);
    const ServiceSettings::Places places = settings_.TerminalPlaces(platform::RaiseOpenFileLimit());
    const std::string fullText = common::Format("无法接受新的通讯连接,目前在线用户数[%d],更多用户请调大%s",
                                                places.count, places.setBy);
    isRunning_ = Listen(queries_, settings_.Port, 0) && Listen(pushes_, settings_.Port + 1, kPushPortSteps) &&
                 StartThreads(queries_, {places.count, settings_.DataUnitCount, fullText}) &&
                 StartThreads(pushes_, {kConnectionsOfUnit, 1, "无法接受新的通讯连接"});
    if (isRunning_) {
        WriteLog(kLogSystem, "启动数据服务模块成功");
        return true;
    }
    queries_.Stop();
    pushes_.Stop();
    return false;
}

void CSrvUnit::Stop() {
    if (!std::exchange(isRunning_, false)) return;
    queries_.Stop();
    pushes_.Stop();
    service_.LogRefusals();
    WriteLog(kLogSystem, "关闭数据服务模块");
}

}  // namespace transcoder
