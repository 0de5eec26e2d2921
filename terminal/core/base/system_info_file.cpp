#include "terminal/core/base/system_info_file.h"

#include "common/datatree/mdx_info.h"
#include "platform/files.h"
#include "terminal/core/base/paths.h"

namespace terminal {

std::optional<SystemInfo> ReadMdxInfo() {
    constexpr uint16_t kLowestPort = 0x4000;
    constexpr uint16_t kHighestPort = 0x7FFF;
    common::MdxInfo info;
    const auto needed = common::MutableRecordBytes(info).first(offsetof(common::MdxInfo, reserved2));
    platform::File file;
    file.Open(BuildSystemFilePath(SystemFile::kMdxInfo), platform::Access::kRead);
    if (platform::Failed(file.ReadAt(0, needed))) return {};

    const uint16_t port = info.broadcastPort;
    return SystemInfo{info.date, port >= kLowestPort && port <= kHighestPort ? port : kLowestPort};
}

}  // namespace terminal
