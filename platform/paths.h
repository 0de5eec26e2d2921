// Paths as settings, formats and code spell them - GBK, either separator, any letter case - and the real ones
// on this machine (UTF-8). Every operation on files, folders and libraries takes a Path, so that all go
// through one resolver.
//
// A component is taken as spelled when it exists so, else the first one that differs only in letter case.
// What does not exist yet keeps its spelling, in the folder found. Making a Path looks at the disk: make it
// right before its use.
#pragma once

#include <concepts>
#include <string>
#include <string_view>

namespace platform {

class Path {
public:
    Path() = default;
    template <std::convertible_to<std::string_view> Text>
    Path(const Text& text) : Path(std::string_view(text), Resolve(std::string_view(text))) {}

    // As the caller spelled it, for messages.
    const std::string& Text() const { return text_; }
    // As the system takes it.
    const std::string& Real() const { return real_; }
    bool IsEmpty() const { return text_.empty(); }

private:
    friend class Folder;
    Path(std::string_view text, std::string real) : text_(text), real_(std::move(real)) {}
    static std::string Resolve(std::string_view text);

    std::string text_;
    std::string real_;
};

// A folder resolved once. Files in it are named exactly, without listing what may be thousands.
class Folder {
public:
    Folder() = default;
    explicit Folder(const Path& path) : path_(path) {}

    Path File(std::string_view exactName) const;
    const Path& GetPath() const { return path_; }

private:
    Path path_;
};

// The part behind the last separator, and the part up to and with it.
std::string_view FileNamePart(std::string_view path);
std::string_view FolderPart(std::string_view path);

// The working folder, ending in a separator; empty when the system cannot tell.
std::string CurrentFolder();
// The running program's file, and its folder, ending in a separator.
std::string ProgramFile();
std::string ProgramFolder();
// Where programs keep the state of the machine's account, ending in a separator; empty when that is unknown.
// It may not exist yet.
std::string AccountStateFolder();

}  // namespace platform
