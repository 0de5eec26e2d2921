#include "platform/screen/sdl_keys.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(SdlKeys, BecomeWordsOfTheBios) {
    constexpr SDL_Keycode kCyrillicEf = 0x444;
    constexpr SDL_Keycode kOWithDots = 0xF6;
    const struct {
        SDL_Keycode code;
        int held;
        const char* typed;
        Key word;
        SDL_Scancode place = SDL_SCANCODE_UNKNOWN;
    } cases[] = {
        {SDLK_a, 0, "a", 0x1E61},
        {SDLK_a, KMOD_CAPS, "A", 0x1E41},
        {SDLK_SPACE, KMOD_LCTRL, "", 0x3920},
        // Without the layout's text.
        {SDLK_a, KMOD_CAPS, "", 0x1E41},
        {SDLK_a, KMOD_CAPS | KMOD_LSHIFT, "", 0x1E61},
        {SDLK_1, KMOD_CAPS, "", 0x0231},
        {SDLK_SLASH, KMOD_RSHIFT, "", kQuestionMark},
        // Other layouts.
        {SDLK_7, KMOD_LSHIFT, "/", kSlash},
        {SDLK_q, KMOD_RALT, "@", 0x0340},
        {SDLK_e, KMOD_RALT, "\xE2\x82\xAC", kNoKey},
        {kOWithDots, 0, "\xC3\xB6", kNoKey, SDL_SCANCODE_SEMICOLON},
        {kCyrillicEf, 0, "\xD1\x84", 0x1E61, SDL_SCANCODE_A},
        // Commands.
        {SDLK_h, KMOD_LALT, "h", kAltH},
        {SDLK_h, KMOD_RALT | KMOD_CAPS, "H", kAltH},
        {SDLK_1, KMOD_LALT, "1", 0x7800},
        {SDLK_EQUALS, KMOD_LALT, "", 0x8300},
        {SDLK_c, KMOD_RCTRL, "", 0x2E03},
        {SDLK_2, KMOD_LCTRL, "", 0x0300},
        {SDLK_LEFTBRACKET, KMOD_LCTRL, "", 0x1A1B},
        {SDLK_1, KMOD_LCTRL, "1", kNoKey},
        {SDLK_a, KMOD_LGUI, "a", kNoKey},
        {SDLK_LSHIFT, KMOD_LSHIFT, "", kNoKey, SDL_SCANCODE_LSHIFT},
        {SDLK_F1, KMOD_NUM, "", 0x3B00},
        {SDLK_F10, KMOD_LSHIFT, "", 0x5D00},
        {SDLK_F4, KMOD_LCTRL | KMOD_LSHIFT, "", 0x6100},
        {SDLK_F10, KMOD_LALT | KMOD_LCTRL, "", 0x7100},
        {SDLK_F12, 0, "", 0x8600},
        {SDLK_TAB, KMOD_LSHIFT, "", 0x0F00},
        {SDLK_DOWN, KMOD_LSHIFT, "", kShiftDown},
        {SDLK_PAGEUP, KMOD_LCTRL, "", 0x8400},
        // The keypad.
        {SDLK_KP_ENTER, 0, "", kEnter},
        {SDLK_KP_PLUS, 0, "+", kKeypadPlus},
        {SDLK_KP_0, KMOD_NUM, "0", 0x5230},
        {SDLK_KP_PERIOD, KMOD_NUM, ",", 0x532E},
        {SDLK_KP_9, 0, "", kPageUp},
        {SDLK_KP_4, KMOD_NUM | KMOD_LSHIFT, "", kLeft},
        {SDLK_KP_4, KMOD_LSHIFT, "", 0x4B34},
        {SDLK_KP_1, KMOD_NUM | KMOD_LCTRL, "", kCtrlEnd},
    };
    for (const auto& each : cases) {
        const SDL_Keysym press{each.place, each.code, static_cast<Uint16>(each.held), 0};
        EXPECT_EQ(KeyOfPress(press, each.typed), each.word) << "case " << &each - cases;
    }
}

}  // namespace
}  // namespace platform
