// A lock that the programs of one user find by its name. The name exists while anybody has it open, and a
// program that dies lets go of it. Only a class that the drivers' library has for callers outside uses it.
//
// Threads may share an object, but not its Create, Open and Close. The holder may lock again through the same
// object; through another one it would wait for itself. A stop request does not end the wait.
#pragma once

#include <mutex>
#include <string>
#include <string_view>

#include "platform/errors.h"

namespace platform {

class NamedMutex {
public:
    NamedMutex() = default;
    NamedMutex(const NamedMutex&) = delete;
    NamedMutex& operator=(const NamedMutex&) = delete;
    ~NamedMutex() { Close(); }

    // Both close what was open before. Create joins a name that exists; Open gives kNotFound for one that
    // doesn't.
    Result Create(std::string_view name);
    Result Open(std::string_view name);
    // Also lets go of what the calling thread holds.
    void Close();

    Result Lock();
    // False when the calling thread does not hold it.
    bool Unlock();

private:
    std::string systemName_;
    int handle_ = -1;
    // The system's lock belongs to the handle and so does not keep this object's threads apart.
    std::recursive_mutex threads_;
    int depth_ = 0;
};

}  // namespace platform
