// The lines that come through the standard input, for a program that does other things meanwhile.
#pragma once

#include <optional>
#include <string>

namespace platform {

class InputLines {
public:
    // To be made before the program opens files: one of them would get the number of an input that was
    // closed.
    InputLines();

    // GBK, without its line end. Never waits: nothing while no whole line has come, and behind the last one.
    std::optional<std::string> Take();

private:
    void Read();

    // UTF-8.
    std::string rest_;
    bool hasEnded_ = false;
};

}  // namespace platform
