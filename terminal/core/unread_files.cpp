#include "terminal/core/unread_files.h"

namespace terminal {
namespace {

constexpr int kLookSeconds = 20;
constexpr int64_t kUnreadable = -1;

int64_t LengthOf(const std::string& path) {
    std::string content;
    return platform::Failed(platform::ReadFile(path, content)) ? kUnreadable : std::ssize(content);
}

}  // namespace

void UnreadFiles::Add(const std::vector<std::string>& files) {
    files_.insert(files_.end(), files.begin(), files.end());
    lengths_.resize(files_.size(), kUnreadable);
}

void UnreadFiles::AddDamaged(const std::vector<std::string>& files) {
    for (const std::string& file : files) {
        Add({file});
        AskDisk(file, lengths_.back(), [file](int64_t& length) {
            length = LengthOf(file);
            return platform::kSuccess;
        });
    }
}

bool UnreadFiles::HaveComeBack() {
    if (look_) {
        if (!look_->HasEnded()) return false;
        look_ = nullptr;
        for (size_t i = 0; i < found_->size(); ++i)
            if (found_->at(i) != kUnreadable && found_->at(i) != lengths_[i]) return true;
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
