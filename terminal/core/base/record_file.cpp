#include "terminal/core/base/record_file.h"

#include "common/text.h"

namespace terminal {

std::optional<RecordFile> RecordFile::Open(const std::string& path,
                                           std::function<platform::Result(platform::File&)> open) {
    RecordFile opened;
    const auto openAndMeasure = [open = std::move(open)](RecordFile& file) {
        file.file_ = MakeDiskFile();
        const platform::Result result = open(*file.file_);
        if (platform::Failed(result)) return result;
        file.length_ = file.file_->GetLength();
        return file.length_ < 0 ? static_cast<platform::Result>(file.length_) : result;
    };
    if (platform::Failed(ReadShared(path, opened, openAndMeasure))) return {};
    opened.path_ = path;
    return opened;
}

std::optional<RecordFile> RecordFile::Open(const std::string& path) {
    return Open(path, [path](platform::File& file) { return file.Open(path, platform::Access::kRead); });
}

std::optional<RecordFile> RecordFile::Open(const platform::Folder& folder, std::string_view exactName) {
    const platform::Path path = folder.File(exactName);
    return Open(path.Text(),
                [path](platform::File& file) { return file.Open(path, platform::Access::kRead); });
}

std::optional<RecordFile> RecordFile::Open(int market, std::string_view code, HistoryFile file) {
    const std::string path = BuildHistoryFilePath(market, code, file);
    if (path.empty()) return {};
    // The transcoder writes the extension in lower case.
    const std::string_view name = platform::FileNamePart(path);
    const size_t dot = name.rfind('.');
    const std::string written = std::string(name.substr(0, dot)) + common::ToLower(name.substr(dot));
    return Open(path, [path, written](platform::File& opened) {
        const platform::Folder folder(platform::FolderPart(path));
        const platform::Result result = opened.Open(folder.File(written), platform::Access::kRead);
        return platform::Failed(result) ? opened.Open(path, platform::Access::kRead) : result;
    });
}

}  // namespace terminal
