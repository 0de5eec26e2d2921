// For tests of what SDL 2 does otherwise where it stands on SDL 3.
#pragma once

#include <SDL_version.h>

namespace platform {

inline bool IsOverSdl3() {
    SDL_version version;
    SDL_GetVersion(&version);
    return version.patch >= 50;
}

}  // namespace platform
