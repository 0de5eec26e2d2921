// From SDL's keys to the words of the BIOS.
#pragma once

#include <SDL_keyboard.h>

#include <string_view>

#include "platform/screen/keys.h"

namespace platform {

// With the text that the user's layout made of the press, if any. kNoKey when there is no word for it.
Key KeyOfPress(const SDL_Keysym& press, std::string_view typed);

}  // namespace platform
