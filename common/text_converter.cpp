#include "common/text_converter.h"

#include <algorithm>
#include <cerrno>
#include <utility>

#include "common/text.h"

namespace common {

namespace {

const iconv_t kNoConverter = reinterpret_cast<iconv_t>(-1);

bool IsUtf8Continuation(unsigned char byte) { return (byte & 0xC0) == 0x80; }

// What GBK or the terminal's font lacks, and in the same order what stands for it: in each row as many bytes
// for one character as for the next.
constexpr std::pair<std::string_view, std::string_view> kNearest[] = {
    {"\u00A0\u2002\u2003\u2009\u202F", "     "},
    {"¹²³⁰⁴⁵⁶⁷⁸⁹₀₁₂₃₄₅₆₇₈₉", "12304567890123456789"},
    // The last is the bullet of word processors.
    {"•‣◦▪∙・\uF0B7", "·······"},
    {"®©™\u2011−⁄", "RCT--/"},
    {"✓✔¥£¢¬¦µº«»〜", "√√￥￡￠┐｜μ°《》～"},
    {"⑪⑫⑬⑭⑮⑯⑰⑱⑲⑳", "⑾⑿⒀⒁⒂⒃⒄⒅⒆⒇"},
    {"ÀÁÂÃÄÅÇÈÉÊËÌÍÎÏÑÒÓÔÕÖØÙÚÛÜÝ", "AAAAAACEEEEIIIINOOOOOOUUUUY"},
    {"âãäåçëîïñôõöøûýÿ", "aaaaceiinoooouyy"},
    // GBK's signs that the font lacks: all have a second byte below A0h.
    {"–\u2010", "--"},
    {"㎎㎏㎜㎝㎞㎡㏄㏎㏑‥", "mgkgmmcmkmm2ccKMln.."},
    {"℅℉℡㏒㏕", "c/o°FTELlogmil"},
    {"ˊˋ˙―‵∕∟∣≒≦≧⊿☉⊕〝〞￢￤", "′｀·—｀／∠｜≈≤≥△⊙⊙“”┐｜"},
    {"↖↗↘↙▼▽◢◣◤◥", "↑↑↓↓↓↓▲▲▲▲"},
    {"═║╒╓╔╕╖╗╘╙╚╛╜╝╞╟╠╡╢╣╤╥╦╧╨╩╪╫╬╭╮╯╰╱╲╳", "━┃┍┎┏┑┒┓┕┖┗┙┚┛┝┠┣┥┨┫┯┰┳┷┸┻┿╂╋┌┐┘└／＼×"},
    {"▁▂▃▄▅▆▇█▉▊▋▌▍▎▏▓▔▕", "＿＿＿■■■■■■■■■｜｜｜■￣｜"},
    {"〇〡〢〣〤〥〦〧〨〩㊣㈱", "○１２３４５６７８９正株"},
    {"ー゛゜ヽヾゝゞ︰﹉﹊﹋﹌﹍﹎﹏", "—″°々々々々：￣￣￣￣＿＿＿"},
    {"﹐﹑﹒﹔﹕﹖﹗﹙﹚﹛﹜﹝﹞﹟﹠﹡﹢﹣﹤﹥﹦﹨﹩﹪﹫",
     "，、．；：？！（）｛｝〔〕＃＆＊＋－＜＞＝＼＄％＠"},
};

// A second byte below 40h begins a character of four bytes.
static_assert(std::ranges::all_of(kNearest, [](const auto& row) {
    const size_t characters = row.first.size() / (row.first[1] < 0x40 ? 4 : 2);
    return row.second.size() % characters == 0;
}));

// From the first to the last: soft hyphens, accents behind their letter, and what has no width.
constexpr std::pair<std::string_view, std::string_view> kInvisible[] = {
    {"\u00AD", "\u00AD"}, {"\u0300", "\u036F"}, {"\u200B", "\u200F"}, {"\u202A", "\u202E"},
    {"\u2060", "\u2064"}, {"\u20D0", "\u20F0"}, {"\uFE00", "\uFE0F"}, {"\uFEFF", "\uFEFF"}};

// Of GB18030, for what GBK lacks. Its second byte is a digit.
constexpr size_t kLongCharacter = 4;

}  // namespace

std::string_view StandIn(std::string_view character) {
    for (const auto& [first, last] : kInvisible)
        if (character >= first && character <= last) return {};
    for (const auto& [lacking, nearest] : kNearest)
        for (size_t at = 0; at < lacking.size(); at += character.size()) {
            if (!lacking.substr(at).starts_with(character)) continue;
            const size_t bytes = nearest.size() * character.size() / lacking.size();
            return nearest.substr(at / character.size() * bytes, bytes);
        }
    return character;
}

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
        // Nearly all characters have none, and need no stand-in.
        const bool hasLowByte = character.size() > 1 && static_cast<unsigned char>(character[1]) < 0xA0;
        const std::string_view near = hasLowByte ? StandIn(character) : character;
        gbk += isLong && near == character ? "?" : near;
        text.remove_prefix(character.size());
    }
    return gbk;
}

}  // namespace common
