#include "platform/paths.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <system_error>
#include <vector>

#include "common/text.h"
#include "platform/disk_answers.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kSeparators = "\\/";

fs::file_type TypeOf(const std::string& real) {
    std::error_code error;
    const fs::file_type type = fs::symlink_status(real, error).type();
    NoteAnswer(error);
    return type;
}

bool IsThere(const std::string& real) { return fs::exists(fs::file_status(TypeOf(real))); }

std::string Join(const std::string& folder, const std::string& name) {
    return folder.empty() || folder.ends_with('/') ? folder + name : folder + '/' + name;
}

std::vector<std::string_view> Components(std::string_view path) {
    std::vector<std::string_view> components;
    while (!path.empty()) {
        const size_t end = std::min(common::FindAnyOf(path, kSeparators), path.size());
        if (end > 0) components.push_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return components;
}

// For names on the disk: every byte below 80h is a character of its own there.
bool SameNoCase(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

// The name on the disk of the entry that a component means. Names that other programs wrote may be bare GBK
// there.
std::string EntryName(const std::string& folder, std::string_view component) {
    const std::string converted = common::ToUtf8(component);
    const std::string bare(component);
    if (IsThere(Join(folder, converted))) return converted;
    if (IsThere(Join(folder, bare))) return bare;

    std::string found;
    std::error_code error;
    fs::directory_iterator entry(folder.empty() ? "." : folder, error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        NoteAnswer(error);
        const std::string name = entry->path().filename();
        if (!SameNoCase(name, converted) && !SameNoCase(name, bare)) continue;
        if (found.empty() || name < found) found = name;
    }
    return found.empty() ? converted : found;
}

std::string WithSeparator(std::string folder) {
    if (!folder.empty() && !folder.ends_with('/')) folder += '/';
    return folder;
}

}  // namespace

std::string Path::Resolve(std::string_view text) {
    const std::vector<std::string_view> components = Components(text);
    const std::string root = !text.empty() && kSeparators.find(text[0]) != text.npos ? "/" : "";

    std::string spelled = root;
    for (const std::string_view component : components) spelled = Join(spelled, common::ToUtf8(component));
    // Also when the system can't tell whether it exists: in a shared folder that can't be reached it can't
    // tell for another spelling either, and each question takes long.
    if (TypeOf(spelled) != fs::file_type::not_found) return spelled;

    std::string real = root;
    for (const std::string_view component : components) real = Join(real, EntryName(real, component));
    return real;
}

Path Folder::File(std::string_view exactName) const {
    const std::string& folder = path_.Text();
    const bool isSeparated = folder.empty() || FileNamePart(folder).empty();
    return Path(folder + (isSeparated ? "" : "\\") + std::string(exactName),
                Join(path_.Real(), common::ToUtf8(exactName)));
}

std::string_view FileNamePart(std::string_view path) { return path.substr(FolderPart(path).size()); }

std::string_view FolderPart(std::string_view path) {
    // 0 when there is no separator, as npos + 1 is.
    return path.substr(0, common::FindLastAnyOf(path, kSeparators) + 1);
}

std::string CurrentFolder() {
    std::error_code error;
    return common::FromUtf8(WithSeparator(fs::current_path(error)));
}

std::string ProgramFile() {
    std::error_code error;
    return common::FromUtf8(fs::read_symlink("/proc/self/exe", error).native());
}

std::string ProgramFolder() { return std::string(FolderPart(ProgramFile())); }

std::string AccountStateFolder() {
    for (const auto& [variable, below] : {std::pair("XDG_STATE_HOME", ""), {"HOME", ".local/state/"}})
        if (const char* folder = std::getenv(variable); folder && folder[0] == '/')
            return common::FromUtf8(WithSeparator(folder)) + below;
    return {};
}

}  // namespace platform
