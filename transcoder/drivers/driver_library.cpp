/*
 * Loads a driver's library, fills the function table from it and starts and ends the driver's work
 * for one listener. Load comes before Begin, which calls through that table, and EndWork before
 * Unload, after which its pointers lead nowhere.
 */
#include "transcoder/drivers/driver_library.h"

#include "transcoder/base/log.h"
#include "transcoder/drivers/expand_frame.h"

namespace transcoder {

bool DriverLibrary::Load(std::string_view path, DriverListener& listener) {
    if (library_.IsLoaded()) return true;
    if (path.empty() || common::Failed(library_.Load(path))) {
        WriteLogFormat(kLogError, "[%s]驱动缺失[%s]", name_,
                       path.empty() ? "l2mdx.ini中没有配置Dll" : std::string(path).c_str());
        return false;
    }
    if (!Bind()) {
        WriteLogFormat(kLogError, "[%s]驱动接口不匹配", name_);
        library_.Unload();
        return false;
    }
    host_.listener = &listener;
    const uint32_t version = functions_.GetDllVersion();
    // The upper half is the version in hundredths and the lower the build: 0x00D20007 gives 210 /
    // 100 and 7, written as V2.10 B007.
    WriteLogFormat(kLogSystem, "[%s]传输驱动[V%2.2f B%03d]初始化完毕", name_, (version >> 16) / 100.0,
                   static_cast<int>(version & 0xFFFF));
    return true;
}

int32_t DriverLibrary::Begin() {
    common::DriverHostBlock block{};
    block.bufferSize = common::kFrameBufferSize;
    block.maxFrameSize = common::kMaxFrameBody;
    block.receive = host_.receive;
    block.log = host_.log;
    block.reset = host_.reset;
    block.unpack = ExpandFrameForDriver;
    constexpr uint8_t kNothing[sizeof(block)] = {};
    const int32_t result = functions_.BeginDriverWork(&block, kNothing);
    hasBegun_ = result >= 0;
    return result;
}

bool DriverLibrary::Bind() {
    const auto bind = [&](const char* name, auto& function) { return library_.Bind(name, function); };
    return common::BindSharedFunctions(functions_, bind) &&
           bind("SuspendDrvWork", functions_.SuspendDrvWork) &&
           bind("ActivateDrvWork", functions_.ActivateDrvWork) &&
           bind("GetActivateDrvWorkState", functions_.GetActivateDrvWorkState);
}

void DriverLibrary::EndWork() {
    // The exchange lets one caller through, so repeated calls, or those for a driver that has
    // refused, don't reach EndDriverWork.
    if (hasBegun_.exchange(false)) functions_.EndDriverWork();
}

void DriverLibrary::Unload() {
    if (!library_.IsLoaded()) return;
    // Cleared first, so that the host's functions find no listener.
    host_.listener = nullptr;
    library_.Unload();
}

}  // namespace transcoder
