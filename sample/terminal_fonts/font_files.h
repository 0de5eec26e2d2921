// The contents of the terminal's font files and of its logo.
#pragma once

#include <string>

#include "sample/terminal_fonts/hex_font.h"
#include "sample/terminal_fonts/outline_font.h"

namespace sample {

// 256 glyphs: ASCII, and the terminal's marks and small digits.
std::string MakeAscii8(const HexFont& font);
std::string MakeAscii16(const HexFont& font);
std::string MakeAscii24(const OutlineFont& monospaced);

// All rows of GB2312 from A1h to F7h.
std::string MakeChinese16(const HexFont& font);
std::string MakeChinese24(const OutlineFont& font);

// The system's name for the start screen, as runs of pixels.
std::string MakeLogo(const OutlineFont& font);

}  // namespace sample
