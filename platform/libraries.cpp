#include "platform/libraries.h"

#include <dlfcn.h>

#include "common/text.h"
#include "platform/files.h"
#include "platform/report.h"

namespace platform {
namespace {

std::string SystemName(std::string_view name) {
    const size_t dot = name.rfind('.');
    if (dot == name.npos || !common::EqualNoCase(name.substr(dot), ".dll")) return std::string(name);
    return std::string(name.substr(0, dot)) + ".so";
}

// Always with a folder, or the loader would look in the system's own.
Path FindLibrary(std::string_view name) {
    const std::string file = SystemName(name);
    if (!FolderPart(file).empty()) return file;
    const Path inWorkingFolder = "./" + file;
    return Exists(inWorkingFolder) ? inWorkingFolder : Path(ProgramFolder() + file);
}

}  // namespace

Result Library::Load(std::string_view name) {
    Unload();
    const Path path = FindLibrary(name);
    if (!Exists(path)) return kNotFound;
    handle_ = dlopen(path.Real().c_str(), RTLD_NOW | RTLD_LOCAL);
    if (handle_) return kSuccess;
    Report(Severity::kError, common::FromUtf8(dlerror()));
    return SystemError(ELIBACC);
}

void Library::Unload() {
    if (handle_) dlclose(handle_);
    handle_ = nullptr;
}

void* Library::Find(const char* function) const { return handle_ ? dlsym(handle_, function) : nullptr; }

}  // namespace platform
