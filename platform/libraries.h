// Libraries loaded while the program runs. Their symbols stay their own: two drivers built from the same code
// share nothing.
#pragma once

#include "platform/errors.h"
#include "platform/paths.h"

namespace platform {

class Library {
public:
    Library() = default;
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;
    ~Library() { Unload(); }

    // "x.dll" finds "x.so". A name without a folder is looked for in the working folder, then in the
    // program's. kNotFound when there is no such file; the reason why one can't be loaded goes to the report
    // hook.
    Result Load(std::string_view name);
    void Unload();
    bool IsLoaded() const { return handle_ != nullptr; }
    // Null when the library does not export it or none is loaded.
    void* Find(const char* function) const;
    // Gives the pointer the function that it is for, or null, and false, without one.
    template <class Function>
    bool Bind(const char* name, Function*& function) const {
        function = reinterpret_cast<Function*>(Find(name));
        return function != nullptr;
    }
    // An address inside the library; null when none is loaded.
    const void* Address() const;

private:
    void* handle_ = nullptr;
};

// The file of the loaded library or the program that holds this address of code or static data, with its
// whole folder; empty when none does.
std::string ModuleFile(const void* address);

// The loaded library that holds this address stays in memory to the program's end, whoever unloads it.
void KeepLoaded(const void* address);

}  // namespace platform
