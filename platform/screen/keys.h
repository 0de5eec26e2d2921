// Keys as the PC's BIOS names them: scan code x 256 + character.
#pragma once

#include <cstdint>

namespace platform {

using Key = uint16_t;

constexpr Key kNoKey = 0xFFFF;

constexpr Key kEsc = 0x011B;
constexpr Key kBackspace = 0x0E08;
constexpr Key kTab = 0x0F09;
constexpr Key kEnter = 0x1C0D;
constexpr Key kHome = 0x4700;
constexpr Key kUp = 0x4800;
constexpr Key kPageUp = 0x4900;
constexpr Key kLeft = 0x4B00;
constexpr Key kRight = 0x4D00;
constexpr Key kEndKey = 0x4F00;
constexpr Key kDown = 0x5000;
constexpr Key kPageDown = 0x5100;
constexpr Key kInsert = 0x5200;
constexpr Key kDelete = 0x5300;
constexpr Key kCtrlLeft = 0x7300;
constexpr Key kCtrlRight = 0x7400;
constexpr Key kCtrlEnd = 0x7500;
constexpr Key kCtrlPageDown = 0x7600;
constexpr Key kCtrlPageUp = 0x8400;
constexpr Key kPlus = 0x0D2B;
constexpr Key kMinus = 0x0C2D;
constexpr Key kStar = 0x092A;
constexpr Key kBackquote = 0x2960;
constexpr Key kBackslash = 0x2B5C;
constexpr Key kSlash = 0x352F;
constexpr Key kQuestionMark = 0x353F;
constexpr Key kKeypadStar = 0x372A;
constexpr Key kKeypadMinus = 0x4A2D;
constexpr Key kKeypadPlus = 0x4E2B;
constexpr Key kAltP = 0x1900;
constexpr Key kAltS = 0x1F00;
constexpr Key kAltD = 0x2000;
constexpr Key kAltH = 0x2300;
constexpr Key kAltJ = 0x2400;
constexpr Key kAltL = 0x2600;
constexpr Key kAltZ = 0x2C00;
constexpr Key kAltC = 0x2E00;
constexpr Key kAltN = 0x3100;
// The BIOS has no words for these.
constexpr Key kShiftLeft = 0xF000;
constexpr Key kShiftRight = 0xF100;
constexpr Key kShiftUp = 0xF200;
constexpr Key kShiftDown = 0xF300;

// Numbers from 1 to 10.
constexpr Key FunctionKey(int number) { return static_cast<Key>((0x3A + number) << 8); }
constexpr Key ShiftFunctionKey(int number) { return static_cast<Key>((0x53 + number) << 8); }
constexpr Key CtrlFunctionKey(int number) { return static_cast<Key>((0x5D + number) << 8); }
constexpr Key AltFunctionKey(int number) { return static_cast<Key>((0x67 + number) << 8); }

// The main block's key for an operator of the keypad; any other as it is.
constexpr Key WithoutKeypad(Key key) {
    return key == kKeypadPlus ? kPlus : key == kKeypadMinus ? kMinus : key == kKeypadStar ? kStar : key;
}

// 0 for a key that types nothing.
constexpr char CharOf(Key key) { return key == kNoKey ? 0 : static_cast<char>(key & 0xFF); }
// The key of the main block that types a printable ASCII character; kNoKey for any other.
Key KeyOfChar(char character);

}  // namespace platform
