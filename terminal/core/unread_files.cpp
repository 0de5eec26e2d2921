#include "terminal/core/unread_files.h"

namespace terminal {
namespace {

constexpr int kLookSeconds = 20;

int64_t WholeLength(const UnreadFile& file) {
    std::string content;
    if (platform::Failed(platform::ReadFile(file.path, content))) return -1;
    return file.isWhole && !file.isWhole(file.path) ? -1 : std::ssize(content);
}

}  // namespace

bool UnreadFiles::IsAnyWhole() {
    if (look_) {
        if (!look_->HasEnded()) return false;
        look_ = nullptr;
        const Lengths before = std::exchange(before_, *found_);
        for (size_t i = 0; i < before.size(); ++i)
            if (before_[i] >= 0 && before_[i] == before[i]) return true;
    }
    if (!lookTimer_.TakeDueWhile(!files_.empty(), kLookSeconds)) return false;
    found_ = std::make_shared<Lengths>();
    look_ = StartDiskTask(files_.front().path, [files = files_, found = found_] {
        found->clear();
        for (const UnreadFile& file : files) found->push_back(WholeLength(file));
        return platform::kSuccess;
    });
    return false;
}

}  // namespace terminal
