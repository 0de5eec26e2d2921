#include "terminal/core/unread_files.h"

namespace terminal {
namespace {

constexpr int kLookSeconds = 20;

int64_t LengthOf(const std::string& path) {
    std::string content;
    return platform::Failed(platform::ReadFile(path, content)) ? -1 : std::ssize(content);
}

}  // namespace

void UnreadFiles::Add(const std::vector<std::string>& files) {
    for (const std::string& file : files) {
        files_.push_back(file);
        AskDisk(file, atStart_.emplace_back(-1), [file](int64_t& length) {
            length = LengthOf(file);
            return platform::kSuccess;
        });
    }
}

bool UnreadFiles::HaveChanged() {
    if (look_) {
        if (!look_->HasEnded()) return false;
        look_ = nullptr;
        const Lengths before = std::exchange(before_, *found_);
        for (size_t i = 0; i < before.size(); ++i)
            if (before_[i] >= 0 && before_[i] == before[i] && before_[i] != atStart_[i]) return true;
    }
    if (!lookTimer_.IsDueWhile(!files_.empty(), kLookSeconds)) return false;
    found_ = std::make_shared<Lengths>();
    look_ = StartDiskTask(files_.front(), [files = files_, found = found_] {
        found->clear();
        for (const std::string& file : files) found->push_back(LengthOf(file));
        return platform::kSuccess;
    });
    return false;
}

}  // namespace terminal
