// What the program tells its operator at once: a beep, a message. The program's window hands in how; the
// calls never wait for anybody. Without a window a message goes to the report hook and a beep to nobody.
#pragma once

#include <string_view>

namespace platform {

class Notices {
 public:
    virtual ~Notices() = default;
    virtual void Beep(int frequency, int millis) = 0;
    virtual void ShowMessage(std::string_view title, std::string_view text) = 0;
};

// The object is the caller's. It is set before the threads that may call it start, and must outlive them.
void SetNotices(Notices* notices);
void Beep(int frequency, int millis);
void ShowMessage(std::string_view title, std::string_view text);

}  // namespace platform
