#include "terminal/core/base/system_info_file.h"

#include "common/datatree/mdx_info.h"
#include "terminal/core/base/disk_calls.h"
#include "terminal/core/base/paths.h"

namespace terminal {

std::optional<SystemInfo> ReadMdxInfo() {
    constexpr uint16_t kLowestPort = 0x4000;
    constexpr uint16_t kHighestPort = 0x7FFF;
    const std::string path = BuildSystemFilePath(SystemFile::kMdxInfo);
    common::MdxInfo info;
    const auto read = [path](common::MdxInfo& written) {
        platform::File file;
        const platform::Result result = file.Open(path, platform::Access::kRead);
        if (platform::Failed(result)) return result;
        return file.ReadAt(0,
                           common::MutableRecordBytes(written).first(offsetof(common::MdxInfo, reserved2)));
    };
    if (platform::Failed(AskDisk(path, info, read))) return {};

    const uint16_t port = info.broadcastPort;
    return SystemInfo{info.date, port >= kLowestPort && port <= kHighestPort ? port : kLowestPort};
}

}  // namespace terminal
