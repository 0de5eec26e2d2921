#include "transcoder/sources/news_picker.h"

#include <tuple>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "transcoder/base/ini_file.h"

namespace transcoder {

namespace {

constexpr uint64_t kLookMillis = 30'000;
// By market and kind.
constexpr const char* kFolderKeys[2][2] = {{"SHMSG", "SHNOTE"}, {"SZMSG", "SZNOTE"}};

// The first line that isn't empty; nothing when the file can't be read.
std::optional<std::string> ReadTitle(const std::string& path) {
    platform::File file;
    uint8_t start[512];
    if (Failed(file.Open(path, platform::Access::kRead))) return std::nullopt;
    const Result size = file.Read(start);
    if (size <= 0) return std::nullopt;
    const std::string_view text = common::TrimLeft(common::TextOf(common::BytesOf(start, size)));
    return std::string(common::TrimRight(text.substr(0, text.find_first_of("\r\n"))));
}

}  // namespace

void CNewsPicker::Look() {
    const uint64_t now = platform::PacedMillis();
    if (lookedMillis_ && now - *lookedMillis_ < kLookMillis) return;
    if (!lookedMillis_) {
        const int64_t seconds = platform::WallSeconds();
        sinceSeconds_ = seconds - common::TimeOfSeconds(seconds).SecondOfDay();
    }
    lookedMillis_ = now;

    if (market_ == kShenzhen && ReadIntegerSetting(kSettingsFile, kMainSection, "SpecialSzGG", 0) == 0)
        return;
    const std::string messages = ReadSetting(".\\netdrv.ini", "Path", kFolderKeys[market_][0]);
    const std::string notes = ReadSetting(".\\netdrv.ini", "Path", kFolderKeys[market_][1]);
    if (!messages.empty()) Pick(0, messages);
    if (!notes.empty() && !common::EqualNoCase(notes, messages)) Pick(1, notes);
}

void CNewsPicker::Pick(int kind, const std::string& folder) {
    std::vector<platform::FolderEntry> entries;
    // A folder that is out of reach for a while doesn't make its texts new.
    if (Failed(platform::ListFolder(folder + "\\*.txt", entries))) return;
    Texts present;
    for (const auto& [name, info] : entries) {
        if (info.isFolder || platform::FileSeconds(info.modified) < sinceSeconds_) continue;
        std::pair text(name, info.modified);
        if (picked_[kind].contains(text) ||
            (!platform::WasJustWritten(info) && Queue(kind, folder + "\\" + name)))
            present.insert(std::move(text));
    }
    picked_[kind] = std::move(present);
}

bool CNewsPicker::Queue(int kind, const std::string& path) {
    NewsItem item{};
    if (path.size() >= sizeof(item.path)) return false;
    const std::optional<std::string> title = ReadTitle(path);
    if (!title) return false;
    common::Cut(*title, sizeof(item.title) - 1).copy(item.title, sizeof(item.title));
    path.copy(item.path, sizeof(item.path));
    const std::scoped_lock hold(lock_);
    waiting_.emplace_back(kind, item);
    return true;
}

bool CNewsPicker::Pop(int& kind, NewsItem& item) {
    const std::scoped_lock hold(lock_);
    if (waiting_.empty()) return false;
    std::tie(kind, item) = waiting_.front();
    waiting_.pop_front();
    return true;
}

}  // namespace transcoder
