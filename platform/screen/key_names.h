// The words that the BIOS gives for the keys of a PC keyboard, for the window and for scripts. All give
// kNoKey where there is none.
#pragma once

#include <string_view>

#include "platform/screen/keys.h"

namespace platform {

// Of several that are held, the last in this order counts.
enum class Modifier { kNone, kShift, kCtrl, kAlt };

// In any letter case: Esc Backspace Tab Enter Space Ins Del Home End PgUp PgDn Up Down Left Right, F1 to F12,
// and the keypad with Num Lock on: KP0 to KP9, KP. KP+ KP- KP* KP/
Key KeyOfName(std::string_view name, Modifier modifier);
// The key that types this character on an American keyboard.
Key KeyOfChar(char character, Modifier modifier);

// A name or a character, with "Shift+", "Ctrl+" or "Alt+" before it or not; or the word itself, as "0x1C0D"
// or "1C0D".
Key ParseKey(std::string_view text);

}  // namespace platform
