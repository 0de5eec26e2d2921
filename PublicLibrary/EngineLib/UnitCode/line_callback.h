// How the library's reports reach a driver's console or log: line by line, without line ends.
#pragma once

#include <functional>
#include <string>

namespace engine {

using LineCallback = std::function<void(const char* line)>;

// A callback that throws loses only this line.
inline void PrintLine(const LineCallback& print, const std::string& line) {
    try {
        if (print) print(line.c_str());
    } catch (...) {
    }
}

}  // namespace engine
