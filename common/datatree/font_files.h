// The terminal's font files and its logo, in SYSCFG\FONT. A font is its glyphs and nothing else, each as rows
// from the top in whole bytes, the highest bit leftmost.
#pragma once

namespace common {

// ASCnn.FON, by character code.
constexpr int kSingleGlyphCount = 256;

// Character codes of our own glyphs in ASCnn.FON.
constexpr char kLevelMark = 0x04;
constexpr char kUpMark = 0x18;
constexpr char kDownMark = 0x19;
constexpr char kRiseArrow = 0x1E;
constexpr char kFallArrow = 0x1F;
constexpr char SmallDigit(char digit) { return static_cast<char>(digit + 0x50); }

// CHNnn.FON: the rows A1h to F7h of GB2312.
constexpr int kFirstChineseByte = 0xA1;
constexpr int kChineseRowLength = 94;
constexpr int kChineseGlyphCount = 87 * kChineseRowLength;

// KVMARK.DAT holds orders for a pen. The first two are followed by a byte with their number of pixels.
constexpr char kLogoSkip = 0;
constexpr char kLogoDraw = 1;
constexpr char kLogoNextRow = 10;

}  // namespace common
