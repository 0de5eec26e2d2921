#include "transcoder/market/history/security_folder.h"

#include "common/text.h"
#include "platform/files.h"

namespace transcoder {

SecurityFolder::SecurityFolder(const std::string& path, std::string_view extension)
    : folder_(path), extension_(extension) {
    std::vector<platform::FolderEntry> entries;
    platform::ListFolder(path + "*" + extension_, entries);
    for (const platform::FolderEntry& entry : entries)
        spellings_.emplace(common::ToLower(entry.name), entry.name);
}

platform::Path SecurityFolder::FileOf(std::string_view code) const {
    if (code.empty() || platform::FileNamePart(code) != code) return {};
    const std::string name = std::string(code) + extension_;
    const auto found = spellings_.find(common::ToLower(name));
    return folder_.File(found == spellings_.end() ? name : found->second);
}

}  // namespace transcoder
