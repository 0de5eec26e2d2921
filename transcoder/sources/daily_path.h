// Exchanges name some of their files by the day. In "zvdrv.ini" such a name tells where the day stands.
#pragma once

#include <string>

namespace transcoder {

// On a day YYYYMMDD. That stands for "YYYYMMDD" wherever it is, and for an extension "MDD", whose month has
// one character: 1 to 9, a, b, c.
std::string PathOfDay(std::string path, int date);

// A setting of [Path], for today.
std::string ReadDailyPath(const char* key);

}  // namespace transcoder
