#include "platform/libraries.h"

#include <dlfcn.h>
#include <link.h>

#include <filesystem>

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
    // The loader keeps the name as given, and it must still hold when the working folder has changed.
    std::error_code error;
    const std::filesystem::path file = std::filesystem::absolute(path.Real(), error);
    if (error) return SystemError(error.value());
    handle_ = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (handle_) return kSuccess;
    Report(Severity::kError, common::FromUtf8(dlerror()));
    return SystemError(ELIBACC);
}

void Library::Unload() {
    if (handle_) dlclose(handle_);
    handle_ = nullptr;
}

void* Library::Find(const char* function) const { return handle_ ? dlsym(handle_, function) : nullptr; }

const void* Library::Address() const {
    link_map* module = nullptr;
    return handle_ && dlinfo(handle_, RTLD_DI_LINKMAP, &module) == 0 ? module->l_ld : nullptr;
}

std::string ModuleFile(const void* address) {
    Dl_info symbol;
    void* module = nullptr;
    if (!dladdr1(address, &symbol, &module, RTLD_DL_LINKMAP)) return {};
    const std::filesystem::path name = static_cast<const link_map*>(module)->l_name;
    if (name.empty()) return ProgramFile();
    // Only the folder is resolved: a link to a library keeps its own name and place.
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::canonical(name.parent_path(), error);
    return common::FromUtf8((error ? name : folder / name.filename()).native());
}

void KeepLoaded(const void* address) {
    Dl_info symbol;
    void* module = nullptr;
    if (!dladdr1(address, &symbol, &module, RTLD_DL_LINKMAP)) return;
    // The program itself has no name, and needs nothing.
    const char* const name = static_cast<const link_map*>(module)->l_name;
    if (!*name) return;
    if (void* const handle = dlopen(name, RTLD_NOW | RTLD_NOLOAD | RTLD_NODELETE)) dlclose(handle);
}

}  // namespace platform
