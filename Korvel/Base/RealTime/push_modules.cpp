#include "Korvel/Base/RealTime/push_modules.h"

#include <utility>

#include "Korvel/Base/RealTime/driver_kind.h"

namespace relay {

using driverdata::DriverHost;

namespace {

bool BindAll(const engine::MDll& module, RecorderFunctions& all) {
    return module.Bind("GetDllVersion", all.GetDllVersion) &&
           module.Bind("InitRecAnalog", all.InitRecAnalog) &&
           module.Bind("ALGRecOnPushData", all.ALGRecOnPushData) &&
           module.Bind("EndDriverWork", all.EndDriverWork);
}

bool BindAll(const engine::MDll& module, DelayFunctions& all) {
    return module.Bind("GetDllVersion", all.GetDllVersion) && module.Bind("BeginWork", all.BeginWork) &&
           module.Bind("InsertData", all.InsertData) && module.Bind("EndWork", all.EndWork) &&
           module.Bind("GetDelayThreadStatus", all.GetDelayThreadStatus);
}

template <class Functions, class Begin>
bool StartModule(const DriverHost& host, const std::string& path, engine::MDll& module, Functions& functions,
                 Begin begin) {
    const char* failure = nullptr;
    if (engine::Failed(module.Load(path)))
        failure = "载入失败";
    else if (!BindAll(module, functions))
        failure = "接口不匹配";
    else if (begin() < 0)
        failure = "启动失败";
    if (!failure) {
        host.Log(common::kDriverInfo, "模块", "模块[%s]已启动,版本:%s", path.c_str(),
                 VersionText(functions.GetDllVersion()).c_str());
        return true;
    }
    host.Log(common::kDriverError, "模块", "模块[%s]%s", path.c_str(), failure);
    return false;
}

}  // namespace

void CAnalogUnit::Start(const DriverHost& host, const std::string& folder, const char* module) {
    isWorking_ = StartModule(host, folder + module + ".dll", module_, functions_,
                             [&] { return functions_.InitRecAnalog(folder.c_str()); });
}

void CAnalogUnit::Stop() {
    if (std::exchange(isWorking_, false)) functions_.EndDriverWork();
    module_.Free();
}

void CAnalogUnit::OnPush(uint8_t mainRequest, uint8_t subRequest, common::Bytes body) {
    if (isWorking_)
        functions_.ALGRecOnPushData(mainRequest, subRequest, body.data(), static_cast<uint32_t>(body.size()));
}

bool CDelayUnit::Start(const DriverHost& host, const std::string& folder, int seconds, Receiver receiver) {
    receiver_ = std::move(receiver);
    isOn_ = true;
    hasBegun_ = StartModule(host, folder + "brimaset.dll", module_, functions_,
                            [&] { return functions_.BeginWork(seconds, Receive); });
    return hasBegun_;
}

void CDelayUnit::Stop() {
    isOn_ = false;
    if (std::exchange(hasBegun_, false)) functions_.EndWork();
    module_.Free();
}

void CDelayUnit::InsertData(uint8_t mainRequest, uint8_t subRequest, common::Bytes body) {
    if (hasBegun_)
        functions_.InsertData(mainRequest, subRequest, body.data(), static_cast<uint32_t>(body.size()));
}

bool CDelayUnit::IsWorking() const {
    if (!isOn_) return true;
    DelayStatus status{};
    return hasBegun_ && functions_.GetDelayThreadStatus(&status) >= 0 && status.isStarted && status.isWorking;
}

int32_t CDelayUnit::Receive(uint8_t /*mainRequest*/, uint8_t subRequest, const void* data, uint32_t length) {
    receiver_(subRequest, common::BytesOf(data, length));
    return engine::kSuccess;
}

}  // namespace relay
