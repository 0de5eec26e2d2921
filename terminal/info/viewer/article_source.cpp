#include "terminal/info/viewer/article_source.h"

#include <algorithm>
#include <vector>

#include "common/text.h"
#include "terminal/core/base/record_file.h"

namespace terminal {
namespace {

constexpr std::string_view kSeparators = "\\/";
constexpr int64_t kLongestArticle = 0x80000;

bool IsPathName(std::string_view name) { return common::FindAnyOf(name, "\\/:") != name.npos; }

// All spellings of a path have the same steps. One from the root begins with an empty step.
std::vector<std::string> StepsOf(std::string_view path) {
    std::vector<std::string> steps;
    if (common::FindAnyOf(path, kSeparators) == 0) steps.emplace_back();
    for (const std::string_view piece : common::Split(path, '\\'))
        for (const std::string_view step : common::Split(piece, '/'))
            if (!step.empty() && step != ".") steps.push_back(common::ToLower(step));
    return steps;
}

bool LiesIn(std::string_view path, std::string_view folder) {
    const auto steps = StepsOf(path);
    const auto folderSteps = StepsOf(folder);
    const auto [below, unmatched] = std::ranges::mismatch(steps, folderSteps);
    return unmatched == folderSteps.end() &&
           std::none_of(below, steps.end(), [](const auto& step) { return step == ".." || step.empty(); });
}

bool MayBeShown(const Session& session, std::string_view path, std::string_view folder) {
    if (LiesIn(path, platform::FolderPart(BuildSystemFilePath(SystemFile::kUserList)))) return false;
    return LiesIn(path, folder) || LiesIn(path, session.infoRoot) || LiesIn(path, DataPath(""));
}

}  // namespace

ArticleSource SourceOfItem(const Session& session, const common::MessageIndexItem& item,
                           std::string_view folder, size_t longestOwnName) {
    const std::string_view name = item.FileName();
    const bool isInFolder = name.size() <= longestOwnName || !IsPathName(name);
    const std::string path = std::string(isInFolder ? folder : "").append(name);
    if (!MayBeShown(session, path, folder)) return {};
    return {path, static_cast<int32_t>(item.textOffset), static_cast<int32_t>(item.textLength)};
}

std::string ReadArticle(const ArticleSource& source) {
    const bool isWhole = source.length <= 0;
    const int64_t offset = isWhole ? 0 : source.offset;
    const int64_t longest = isWhole ? kLongestArticle : std::min<int64_t>(source.length, kLongestArticle);
    if (source.path.empty() || offset < 0) return {};
    const auto read = [&]() -> std::string {
        const auto file = RecordFile::Open(source.path);
        if (!file) return {};
        const auto text =
            file->ReadRecords<char>(offset, std::clamp<int64_t>(file->Length() - offset, 0, longest));
        return {text.begin(), text.end()};
    };
    return ReadOrNone(read);
}

}  // namespace terminal
