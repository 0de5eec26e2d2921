#include "terminal/core/base/record_file.h"

#include "common/text.h"

namespace terminal {

std::optional<RecordFile> RecordFile::Open(const platform::Path& path) {
    RecordFile opened;
    opened.path_ = path.Text();
    platform::Result result = opened.file_.Open(path, platform::Access::kRead);
    if (!platform::Failed(result)) {
        opened.length_ = opened.file_.GetLength();
        if (opened.length_ < 0) result = static_cast<platform::Result>(opened.length_);
    }
    if (platform::Failed(NoteRead(opened.path_, result))) return {};
    return opened;
}

std::optional<RecordFile> RecordFile::Open(int market, std::string_view code, HistoryFile file) {
    const std::string path = BuildHistoryFilePath(market, code, file);
    if (path.empty()) return {};
    // The transcoder writes the extension in lower case.
    const std::string_view name = platform::FileNamePart(path);
    const size_t dot = name.rfind('.');
    const std::string written = std::string(name.substr(0, dot)) + common::ToLower(name.substr(dot));
    if (auto opened = Open(platform::Folder(platform::FolderPart(path)).File(written))) return opened;
    return Open(path);
}

}  // namespace terminal
