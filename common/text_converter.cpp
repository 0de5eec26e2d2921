#include "common/text_converter.h"

#include <cerrno>
#include <utility>

#include "common/text.h"

namespace common {

namespace {

const iconv_t kNoConverter = reinterpret_cast<iconv_t>(-1);

bool IsUtf8Continuation(unsigned char byte) { return (byte & 0xC0) == 0x80; }

// What GBK lacks, and in the same order the nearest characters that it has.
constexpr std::pair<std::string_view, std::string_view> kNearest[] = {
    {"\u00A0\u2002\u2003\u2009\u202F", "     "},
    {"¹²³⁰⁴⁵⁶⁷⁸⁹₀₁₂₃₄₅₆₇₈₉", "12304567890123456789"},
    // The last is the bullet of word processors.
    {"•‣◦▪∙・\uF0B7", "·······"},
    {"®©™✓✔", "RCT√√"},
    {"¥£¢¬¦µº«»〜\u2011−⁄", "￥￡￠￢￤μ°《》～--/"},
    {"⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳", "⑾⑿⒀⒁⒂⒃⒄⒅⒆⒇"},
    {"ÀÁÂÃÄÅÇÈÉÊËÌÍÎÏÑÒÓÔÕÖØÙÚÛÜÝ", "AAAAAACEEEEIIIINOOOOOOUUUUY"},
    {"âãäåçëîïñôõöøûýÿ", "aaaaceiinoooouyy"},
};

// From the first to the last: soft hyphens, accents behind their letter, and what has no width.
constexpr std::pair<std::string_view, std::string_view> kInvisible[] = {
    {"\u00AD", "\u00AD"}, {"\u0300", "\u036F"}, {"\u200B", "\u200F"}, {"\u202A", "\u202E"},
    {"\u2060", "\u2064"}, {"\u20D0", "\u20F0"}, {"\uFE00", "\uFE0F"}, {"\uFEFF", "\uFEFF"}};

// Of GB18030, for what GBK lacks. Its second byte is a digit.
constexpr size_t kLongCharacter = 4;

std::string_view StandIn(std::string_view character) {
    for (const auto& [first, last] : kInvisible)
        if (character >= first && character <= last) return {};
    for (auto [lacking, nearest] : kNearest)
        for (; !lacking.empty(); lacking.remove_prefix(kLongCharacter)) {
            const std::string_view standIn = nearest.substr(0, CharLength(nearest));
            if (lacking.starts_with(character)) return standIn;
            nearest.remove_prefix(standIn.size());
        }
    return "?";
}

}  // namespace

TextConverter::TextConverter(const char* from, const char* to) : converter_(iconv_open(to, from)) {}

TextConverter::~TextConverter() {
    if (converter_ != kNoConverter) iconv_close(converter_);
}

size_t TextConverter::Convert(std::string_view text, std::span<char> converted,
                              std::optional<char> substitute) {
    // The end of the text before may have left half a character.
    iconv(converter_, nullptr, nullptr, nullptr, nullptr);
    char* source = const_cast<char*>(text.data());
    char* target = converted.data();
    size_t sourceLeft = text.size();
    size_t targetLeft = converted.size();
    while (iconv(converter_, &source, &sourceLeft, &target, &targetLeft) == static_cast<size_t>(-1)) {
        if (errno == E2BIG || targetLeft == 0) break;
        *target++ = substitute.value_or(*source);
        --targetLeft;
        do {
            ++source;
            --sourceLeft;
        } while (substitute && sourceLeft > 0 && IsUtf8Continuation(*source));
        if (sourceLeft == 0) break;
    }
    return converted.size() - targetLeft;
}

std::string ToGbk(std::string_view utf8) {
    // No character has more than twice its length there.
    std::string converted(utf8.size() * 2, '\0');
    converted.resize(TextConverter(kUtf8Encoding, kGbkEncoding).Convert(utf8, converted, '?'));
    std::string gbk;
    for (std::string_view text = converted; !text.empty();) {
        const bool isLong = CharLength(text) == 1 && static_cast<unsigned char>(text[0]) >= 0x80;
        const std::string_view character = text.substr(0, isLong ? kLongCharacter : CharLength(text));
        gbk += isLong ? StandIn(character) : character;
        text.remove_prefix(character.size());
    }
    return gbk;
}

}  // namespace common
