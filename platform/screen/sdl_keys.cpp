#include "platform/screen/sdl_keys.h"

#include <string>

#include "platform/screen/key_names.h"

namespace platform {
namespace {

struct NamedKey {
    SDL_Keycode code;
    std::string_view name;
};

constexpr NamedKey kNamedKeys[] = {
    {SDLK_ESCAPE, "Esc"},     {SDLK_BACKSPACE, "Backspace"}, {SDLK_TAB, "Tab"},       {SDLK_RETURN, "Enter"},
    {SDLK_KP_ENTER, "Enter"}, {SDLK_INSERT, "Ins"},          {SDLK_DELETE, "Del"},    {SDLK_HOME, "Home"},
    {SDLK_END, "End"},        {SDLK_PAGEUP, "PgUp"},         {SDLK_PAGEDOWN, "PgDn"}, {SDLK_UP, "Up"},
    {SDLK_DOWN, "Down"},      {SDLK_LEFT, "Left"},           {SDLK_RIGHT, "Right"},   {SDLK_KP_PLUS, "KP+"},
    {SDLK_KP_MINUS, "KP-"},   {SDLK_KP_MULTIPLY, "KP*"},     {SDLK_KP_DIVIDE, "KP/"}};

// In the order of SDL's codes.
constexpr std::string_view kKeypadDigits = "1234567890.";

Modifier ModifierOf(int held, bool shifted) {
    if (held & KMOD_ALT) return Modifier::kAlt;
    if (held & KMOD_CTRL) return Modifier::kCtrl;
    return shifted ? Modifier::kShift : Modifier::kNone;
}

bool IsLetter(SDL_Keycode code) { return code >= SDLK_a && code <= SDLK_z; }

Key KeyOfCharacterPress(const SDL_Keysym& press, std::string_view typed) {
    SDL_Keycode code = press.sym;
    const bool isAscii = code >= ' ' && code <= '~';
    // The right Alt is a third level of the layout where it makes another character of the key.
    const bool isCommand = (press.mod & (KMOD_CTRL | KMOD_LALT)) ||
                           ((press.mod & KMOD_RALT) && typed.size() == 1 && SDL_tolower(typed[0]) == code);
    if (!isCommand && typed.size() == 1) return KeyOfChar(typed[0]);
    if (!isCommand && !typed.empty() && isAscii) return kNoKey;

    // A layout without Latin letters has them at their American places.
    if (!isAscii) code = SDLK_a + (press.scancode - SDL_SCANCODE_A);
    if (!isAscii && !IsLetter(code)) return kNoKey;
    const bool isLocked = IsLetter(code) && (press.mod & KMOD_CAPS);
    return KeyOfChar(static_cast<char>(code),
                     ModifierOf(press.mod, bool(press.mod & KMOD_SHIFT) != isLocked));
}

}  // namespace

Key KeyOfPress(const SDL_Keysym& press, std::string_view typed) {
    if (press.mod & KMOD_GUI) return kNoKey;
    const SDL_Keycode code = press.sym;
    const bool shifted = press.mod & KMOD_SHIFT;
    const Modifier modifier = ModifierOf(press.mod, shifted);
    for (const NamedKey& key : kNamedKeys)
        if (key.code == code) return KeyOfName(key.name, modifier);
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return KeyOfName("F" + std::to_string(code - SDLK_F1 + 1), modifier);
    // Without Num Lock the keypad is as with Shift, and Shift undoes that.
    if (code >= SDLK_KP_1 && code <= SDLK_KP_PERIOD)
        return KeyOfName(std::string("KP") + kKeypadDigits[code - SDLK_KP_1],
                         ModifierOf(press.mod, shifted == bool(press.mod & KMOD_NUM)));
    return KeyOfCharacterPress(press, typed);
}

}  // namespace platform
