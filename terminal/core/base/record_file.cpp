#include "terminal/core/base/record_file.h"

namespace terminal {

std::optional<RecordFile> RecordFile::Open(const platform::Path& path) {
    RecordFile opened;
    if (platform::Failed(opened.file_.Open(path, platform::Access::kRead))) return {};
    opened.length_ = opened.file_.GetLength();
    if (opened.length_ < 0) return {};
    return opened;
}

}  // namespace terminal
