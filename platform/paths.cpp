#include "platform/paths.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <optional>
#include <span>
#include <system_error>
#include <unordered_map>
#include <utility>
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
// Not when the system can't tell.
bool IsMissing(const std::string& real) { return TypeOf(real) == fs::file_type::not_found; }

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

std::string Spell(std::string folder, std::span<const std::string_view> components) {
    for (const std::string_view component : components) folder = Join(folder, common::ToUtf8(component));
    return folder;
}

// For names on the disk: every byte below 80h is a character of its own there.
bool SameNoCase(std::string_view a, std::string_view b) {
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

// The name on the disk of the entry that a component means; nothing when there is none. Names that other
// programs wrote may be bare GBK there.
std::optional<std::string> FindEntry(const std::string& folder, std::string_view component) {
    const std::string converted = common::ToUtf8(component);
    const std::string bare(component);
    if (IsThere(Join(folder, converted))) return converted;
    if (bare != converted && IsThere(Join(folder, bare))) return bare;

    std::optional<std::string> found;
    std::error_code error;
    fs::directory_iterator entry(folder.empty() ? "." : folder, error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        NoteAnswer(error);
        const std::string name = entry->path().filename();
        if (!SameNoCase(name, converted) && !SameNoCase(name, bare)) continue;
        if (!found || name < *found) found = name;
    }
    NoteAnswer(error);
    return found;
}

// Where folders were found that aren't there as spelled. Nearly all paths of a program lead to the same few,
// and each step on the way there is a question to what may be a slow server.
using Folders = std::unordered_map<std::string, std::string>;
constinit std::mutex foldersLock;
constinit Folders* knownFolders = nullptr;

// At the end of the program, which some threads outlast, or of a library that is unloaded.
const struct FoldersEnd {
    ~FoldersEnd() {
        const std::lock_guard hold(foldersLock);
        delete std::exchange(knownFolders, nullptr);
    }
} foldersEnd;

// Empty for an unknown one.
std::string KnownFolder(const std::string& spelled) {
    const std::lock_guard hold(foldersLock);
    if (!knownFolders) return {};
    const auto known = knownFolders->find(spelled);
    return known == knownFolders->end() ? "" : known->second;
}

void RememberFolder(const std::string& spelled, const std::string& real) {
    // Peers can make up spellings without end.
    constexpr size_t kMost = 1000;
    const std::lock_guard hold(foldersLock);
    if (!knownFolders) knownFolders = new Folders;
    if (knownFolders->size() >= kMost) knownFolders->clear();
    (*knownFolders)[spelled] = real;
}

struct Found {
    std::string real;
    // Else its last part is as spelled, and nothing is asked for below it.
    bool isThere = true;
};

Found FindIn(const Found& folder, std::string_view component) {
    if (folder.isThere)
        if (const auto name = FindEntry(folder.real, component)) return {Join(folder.real, *name)};
    return {Join(folder.real, common::ToUtf8(component)), false};
}

Found FindFolder(const std::string& root, std::span<const std::string_view> components) {
    const std::string spelled = Spell(root, components);
    if (components.empty() || IsThere(spelled)) return {spelled};
    const std::string known = KnownFolder(spelled);
    if (!known.empty() && !IsMissing(known)) return {known};

    Found found = FindIn(FindFolder(root, components.first(components.size() - 1)), components.back());
    if (found.isThere) RememberFolder(spelled, found.real);
    return found;
}

std::string WithSeparator(std::string folder) {
    if (!folder.empty() && !folder.ends_with('/')) folder += '/';
    return folder;
}

}  // namespace

std::string Path::Resolve(std::string_view text) {
    const std::vector<std::string_view> components = Components(text);
    const std::string root = !text.empty() && kSeparators.find(text[0]) != text.npos ? "/" : "";

    const std::string spelled = Spell(root, components);
    // Also when the system can't tell whether it exists: in a shared folder that can't be reached it can't
    // tell for another spelling either, and each question takes long.
    if (components.empty() || !IsMissing(spelled)) return spelled;

    const std::span all(components);
    return FindIn(FindFolder(root, all.first(all.size() - 1)), all.back()).real;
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
