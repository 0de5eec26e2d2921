#include "platform/input_lines.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <array>

#include "common/text.h"

namespace platform {

InputLines::InputLines() {
    if (fcntl(STDIN_FILENO, F_GETFD) < 0) hasEnded_ = open("/dev/null", O_RDONLY) != STDIN_FILENO;
}

std::optional<std::string> InputLines::Take() {
    if (!hasEnded_ && rest_.find('\n') == rest_.npos) Read();
    const size_t end = rest_.find('\n');
    if (end == rest_.npos && (!hasEnded_ || rest_.empty())) return std::nullopt;
    const std::string line = rest_.substr(0, end);
    rest_.erase(0, end == rest_.npos ? end : end + 1);
    return common::FromUtf8(common::TrimRight(line, "\r"));
}

void InputLines::Read() {
    // A terminal stops those who read beside the program in its foreground.
    const pid_t foreground = tcgetpgrp(STDIN_FILENO);
    if (foreground >= 0 && foreground != getpgrp()) return;
    pollfd input{STDIN_FILENO, POLLIN, 0};
    if (poll(&input, 1, 0) <= 0) return;
    std::array<char, 4096> buffer;
    const ssize_t size = read(STDIN_FILENO, buffer.data(), buffer.size());
    if (size > 0)
        rest_.append(buffer.data(), size);
    else
        hasEnded_ = true;
}

}  // namespace platform
