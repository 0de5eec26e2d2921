#include "platform/screen/keys.h"

#include <string_view>

namespace platform {

Key KeyOfChar(char character) {
    struct Row {
        int firstScanCode;
        std::string_view plain;
        std::string_view shifted;
    };
    static constexpr Row kRows[] = {{0x02, "1234567890-=", "!@#$%^&*()_+"},
                                    {0x10, "qwertyuiop[]", "QWERTYUIOP{}"},
                                    {0x1E, "asdfghjkl;'`", "ASDFGHJKL:\"~"},
                                    {0x2B, "\\zxcvbnm,./", "|ZXCVBNM<>?"},
                                    {0x39, " ", " "}};
    for (const Row& row : kRows)
        for (const std::string_view characters : {row.plain, row.shifted})
            if (const size_t place = characters.find(character); place != characters.npos)
                return static_cast<Key>((row.firstScanCode + place) << 8 | character);
    return kNoKey;
}

}  // namespace platform
