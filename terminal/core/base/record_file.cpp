#include "terminal/core/base/record_file.h"

#include "common/text.h"

namespace terminal {

std::optional<RecordFile> RecordFile::Open(const std::string& path,
                                           const std::function<platform::Path()>& find) {
    RecordFile opened;
    opened.path_ = path;
    const auto open = [&] {
        const platform::Result result = opened.file_.Open(find(), platform::Access::kRead);
        if (platform::Failed(result)) return result;
        opened.length_ = opened.file_.GetLength();
        return opened.length_ < 0 ? static_cast<platform::Result>(opened.length_) : result;
    };
    if (platform::Failed(ReadShared(path, open))) return {};
    return opened;
}

std::optional<RecordFile> RecordFile::Open(const std::string& path) {
    return Open(path, [&] { return platform::Path(path); });
}

std::optional<RecordFile> RecordFile::Open(const platform::Folder& folder, std::string_view exactName) {
    const platform::Path path = folder.File(exactName);
    return Open(path.Text(), [&] { return path; });
}

std::optional<RecordFile> RecordFile::Open(int market, std::string_view code, HistoryFile file) {
    const std::string path = BuildHistoryFilePath(market, code, file);
    if (path.empty()) return {};
    // The transcoder writes the extension in lower case.
    const std::string_view name = platform::FileNamePart(path);
    const size_t dot = name.rfind('.');
    const std::string written = std::string(name.substr(0, dot)) + common::ToLower(name.substr(dot));
    const auto find = [&] { return platform::Folder(platform::FolderPart(path)).File(written); };
    if (auto opened = Open(path, find)) return opened;
    return Open(path);
}

}  // namespace terminal
