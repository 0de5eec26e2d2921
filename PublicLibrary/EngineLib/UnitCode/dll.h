// Modules that a driver binds while it runs, and the version of the engine library itself.
#pragma once

#include <cstdint>
#include <list>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "platform/libraries.h"

namespace engine {

// Version 1.01 in the high half, build 11 in the low one.
constexpr uint32_t GetEngineLibVersion() { return 0x0065000B; }

// Any address of code or static data in a module stands for it: a driver names itself by one of its own.
using ModuleHandle = const void*;

class MDll {
public:
    // Finds the file as platform::Library does; the two numbers mean nothing here. A module that was held and
    // not freed stays loaded as long as this object lives, so that its functions can still be called.
    Result Load(const MString& fileName, int = 0, int = 0) {
        if (libraries_.back().IsLoaded()) libraries_.emplace_back();
        return libraries_.back().Load(fileName);
    }
    void Free() { libraries_.back().Unload(); }

    // Both are null without a module.
    void* GetProc(const MString& function) const { return libraries_.back().Find(function.GetBuffer()); }
    ModuleHandle GetHandle() const { return libraries_.back().Address(); }
    // As platform::Library::Bind.
    template <class Function>
    bool Bind(const char* name, Function*& function) const {
        return libraries_.back().Bind(name, function);
    }

private:
    std::list<platform::Library> libraries_ = std::list<platform::Library>(1);
};

}  // namespace engine
