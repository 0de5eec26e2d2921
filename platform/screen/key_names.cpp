#include "platform/screen/key_names.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "common/text.h"

namespace platform {
namespace {

// By Modifier.
using Words = std::array<Key, 4>;

constexpr struct {
    std::string_view name;
    Words words;
} kNamedKeys[] = {
    {"Esc", {kEsc, kEsc, kEsc, 0x0100}},
    {"Backspace", {kBackspace, kBackspace, 0x0E7F, 0x0E00}},
    {"Tab", {kTab, 0x0F00, 0x9400, 0xA500}},
    {"Enter", {kEnter, kEnter, 0x1C0A, 0x1C00}},
    {"Space", {0x3920, 0x3920, 0x3920, 0x3920}},
    {"Ins", {kInsert, kInsert, 0x9200, 0xA200}},
    {"Del", {kDelete, kDelete, 0x9300, 0xA300}},
    {"Home", {kHome, kHome, 0x7700, 0x9700}},
    {"End", {kEndKey, kEndKey, kCtrlEnd, 0x9F00}},
    {"PgUp", {kPageUp, kPageUp, 0x8400, 0x9900}},
    {"PgDn", {kPageDown, kPageDown, 0x7600, 0xA100}},
    {"Up", {kUp, kShiftUp, 0x8D00, 0x9800}},
    {"Down", {kDown, kShiftDown, 0x9100, 0xA000}},
    {"Left", {kLeft, kShiftLeft, 0x7300, 0x9B00}},
    {"Right", {kRight, kShiftRight, 0x7400, 0x9D00}},
    {"F11", {0x8500, 0x8700, 0x8900, 0x8B00}},
    {"F12", {0x8600, 0x8800, 0x8A00, 0x8C00}},
    {"KP0", {0x5230, kInsert, 0x9200, kNoKey}},
    {"KP1", {0x4F31, kEndKey, kCtrlEnd, kNoKey}},
    {"KP2", {0x5032, kDown, 0x9100, kNoKey}},
    {"KP3", {0x5133, kPageDown, 0x7600, kNoKey}},
    {"KP4", {0x4B34, kLeft, 0x7300, kNoKey}},
    {"KP5", {0x4C35, 0x4C00, 0x8F00, kNoKey}},
    {"KP6", {0x4D36, kRight, 0x7400, kNoKey}},
    {"KP7", {0x4737, kHome, 0x7700, kNoKey}},
    {"KP8", {0x4838, kUp, 0x8D00, kNoKey}},
    {"KP9", {0x4939, kPageUp, 0x8400, kNoKey}},
    {"KP.", {0x532E, kDelete, 0x9300, kNoKey}},
    {"KP+", {kKeypadPlus, kKeypadPlus, 0x9000, 0x4E00}},
    {"KP-", {kKeypadMinus, kKeypadMinus, 0x8E00, 0x4A00}},
    {"KP*", {kKeypadStar, kKeypadStar, 0x9600, 0x3700}},
    {"KP/", {kSlash, kSlash, 0x9500, 0xA400}},
};

constexpr Key kScanCodeBits = 0xFF00;

// What a key of the main block types with Shift.
char ShiftedChar(Key key) {
    constexpr std::string_view kShifted = "ABCDEFGHIJKLMNOPQRSTUVWXYZ!@#$%^&*()_+{}:\"~|<>? ";
    return *std::ranges::find(kShifted, key & kScanCodeBits,
                              [](char c) { return KeyOfChar(c) & kScanCodeBits; });
}

// The characters from "@" to "_" have control characters, whether it takes Shift to type them or not.
Key WithCtrl(Key key) {
    for (char character = '@'; character <= '_'; ++character)
        if ((KeyOfChar(character) & kScanCodeBits) == (key & kScanCodeBits))
            return (key & kScanCodeBits) | (character - '@');
    return kNoKey;
}

Key WithAlt(Key key) {
    constexpr Key kLastOfDigitRow = 0x0D00;
    constexpr Key kDigitRowToAlt = 0x7600;
    const Key scanCode = key & kScanCodeBits;
    return scanCode <= kLastOfDigitRow ? scanCode + kDigitRowToAlt : scanCode;
}

Key ParseWord(std::string_view text) {
    if (text.starts_with("0x")) text.remove_prefix(2);
    Key word = kNoKey;
    const char* const end = text.data() + text.size();
    return text.size() == 4 && std::from_chars(text.data(), end, word, 16).ptr == end ? word : kNoKey;
}

}  // namespace

Key KeyOfName(std::string_view name, Modifier modifier) {
    const int column = static_cast<int>(modifier);
    for (const auto& key : kNamedKeys)
        if (common::EqualNoCase(name, key.name)) return key.words[column];
    for (int n = 1; n <= 10; ++n)
        if (common::EqualNoCase(name, "F" + std::to_string(n)))
            return Words{FunctionKey(n), ShiftFunctionKey(n), CtrlFunctionKey(n), AltFunctionKey(n)}[column];
    return kNoKey;
}

Key KeyOfChar(char character, Modifier modifier) {
    const Key key = KeyOfChar(character);
    if (key == kNoKey || character == ' ') return key;
    return Words{key, KeyOfChar(ShiftedChar(key)), WithCtrl(key), WithAlt(key)}[static_cast<int>(modifier)];
}

Key ParseKey(std::string_view text) {
    constexpr std::pair<std::string_view, Modifier> kPrefixes[] = {{"Shift+", Modifier::kShift},
                                                                   {"Ctrl+", Modifier::kCtrl},
                                                                   {"Alt+", Modifier::kAlt},
                                                                   {"", Modifier::kNone}};
    if (const Key word = ParseWord(text); word != kNoKey) return word;
    const auto& [prefix, modifier] = *std::ranges::find_if(kPrefixes, [&](const auto& each) {
        return common::EqualNoCase(text.substr(0, each.first.size()), each.first);
    });
    text.remove_prefix(prefix.size());
    return text.size() == 1 ? KeyOfChar(text[0], modifier) : KeyOfName(text, modifier);
}

}  // namespace platform
