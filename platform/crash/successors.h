// The processes that follow a crashed one: the program file anew, to show a notice or to carry on.
// All that needs the heap is done when the object is made, so that a signal handler can start them.
#pragma once

#include <string>
#include <vector>

namespace platform {

class Successors {
public:
    // Remembers the arguments, the environment and the working folder. The file is named as on the disk.
    explicit Successors(std::string programFile);
    Successors(const Successors&) = delete;
    Successors& operator=(const Successors&) = delete;

    // Returns at once; they start when this process is gone, with no signal blocked. The one for the notice,
    // if there is one, gets no arguments but this "NAME=text" in its environment.
    void Start(const char* noticeVariable, bool restart);

private:
    // Comes back when the program can't be run. It isn't marked as one that never does: before such a call
    // the address sanitizer takes locks, which another thread of the crashed program may have held.
    void Run(const char* const* arguments, const char* const* environment) const;

    const std::string programFile_;
    const std::string folder_;
    const std::vector<std::string> argumentTexts_;
    const std::vector<std::string> variableTexts_;
    const std::vector<const char*> arguments_;
    // The first is the place of the notice.
    std::vector<const char*> variables_;
};

}  // namespace platform
