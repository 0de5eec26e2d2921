#include "transcoder/market/files/dated_backups.h"

#include "platform/files.h"

namespace transcoder {

std::vector<std::string> OutdatedBackups(std::string_view pattern, Backups kind, int kept) {
    constexpr size_t kDateDigits = 8;
    if (kept < 0) return {};
    const size_t date = platform::FileNamePart(pattern).find('?');
    std::vector<platform::FolderEntry> entries;
    platform::ListFolder(pattern, entries);
    std::erase_if(entries, [&](const platform::FolderEntry& entry) {
        return entry.info.isFolder != (kind == Backups::kFolders) ||
               entry.name.find_first_not_of("0123456789", date) < date + kDateDigits;
    });

    const std::string folder(platform::FolderPart(pattern));
    std::vector<std::string> paths;
    for (auto i = std::ssize(entries) - kept; i > 0; --i) paths.push_back(folder + entries[i - 1].name);
    return paths;
}

}  // namespace transcoder
