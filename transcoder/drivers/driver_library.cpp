#include "transcoder/drivers/driver_library.h"

#include "platform/threads.h"
#include "transcoder/base/log.h"
#include "transcoder/drivers/expand_frame.h"

namespace transcoder {
namespace {

constexpr int kMostAttempts = 100;
constexpr int kAttemptMillis = 200;
// After so many failures in a row the driver gets a longer rest.
constexpr int kAttemptsBetweenRests = 20;
constexpr int kRestMillis = 120000;

}  // namespace

bool DriverLibrary::Begin(std::string_view path, DriverListener& listener) {
    if (!Load(path)) return false;
    host_.listener = &listener;
    const uint32_t version = functions_.GetDllVersion();
    WriteLogFormat(kLogSystem, "[%s]传输驱动[V%2.2f B%03d]初始化完毕", name_, (version >> 16) / 100.0,
                   static_cast<int>(version & 0xFFFF));

    common::DriverHostBlock block{};
    block.bufferSize = common::kFrameBufferSize;
    block.maxFrameSize = common::kMaxFrameBody;
    block.receive = host_.receive;
    block.log = host_.log;
    block.reset = host_.reset;
    block.unpack = ExpandFrameForDriver;
    constexpr uint8_t kNothing[sizeof(block)] = {};
    for (int failures = 1;; ++failures) {
        const int32_t result = functions_.BeginDriverWork(&block, kNothing);
        if (result >= 0) return hasBegun_ = true;
        if (failures == kMostAttempts) {
            WriteLogFormat(kLogError, "[%s]传输驱动不能启动,请查传输日志或上级传输", name_);
            break;
        }
        const bool rests = failures % kAttemptsBetweenRests == 0;
        if (rests)
            WriteLogFormat(kLogWarning, "[%s]传输驱动不能启动,重试次数[%d],返回值[%d]", name_, failures,
                           result);
        if (!platform::Sleep(kAttemptMillis + (rests ? kRestMillis : 0))) break;
    }
    host_.listener = nullptr;
    return false;
}

bool DriverLibrary::Load(std::string_view path) {
    if (library_.IsLoaded()) return true;
    if (common::Failed(library_.Load(path))) {
        WriteLogFormat(kLogError, "[%s]驱动缺失[%s]", name_, std::string(path).c_str());
        return false;
    }
    if (Bind()) return true;
    WriteLogFormat(kLogError, "[%s]驱动接口不匹配", name_);
    library_.Unload();
    return false;
}

bool DriverLibrary::Bind() {
    const auto bind = [&](const char* name, auto& function) { return library_.Bind(name, function); };
    return common::BindSharedFunctions(functions_, bind) &&
           bind("SuspendDrvWork", functions_.SuspendDrvWork) &&
           bind("ActivateDrvWork", functions_.ActivateDrvWork) &&
           bind("GetActivateDrvWorkState", functions_.GetActivateDrvWorkState);
}

void DriverLibrary::EndWork() {
    if (!hasBegun_) return;
    functions_.EndDriverWork();
    hasBegun_ = false;
    host_.listener = nullptr;
}

}  // namespace transcoder
