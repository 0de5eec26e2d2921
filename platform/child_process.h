// Another program, started by this one and ended before it. It runs in a session of its own, so that Ctrl-C
// at the console reaches only its starter, who decides the order of the end; should the starting thread die
// first, it gets SIGTERM. Its standard input is empty.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/errors.h"
#include "platform/paths.h"

namespace platform {

struct Launch {
    // As the system takes them: the program's file and its arguments, and all of its "NAME=value".
    std::vector<std::string> command;
    std::vector<std::string> environment;
    // Its working folder, and the file that its output is added to. Without them it has ours.
    Path folder{};
    Path output{};
};

class ChildProcess {
public:
    ChildProcess() = default;
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;
    // Kills one that still runs.
    ~ChildProcess();

    // Once for each object. A success means that the program's file is running.
    Result Start(const Launch& launch);
    // 0 before the start.
    int GetId() const { return id_; }
    // Does nothing before the start and after the end.
    void Signal(int signal);
    // Its exit code, or the negative signal that it died of. Nothing before the start, and when it still runs
    // after so much real time (or kForever).
    std::optional<int> WaitForEnd(int millis);

private:
    int id_ = 0;
    std::optional<int> end_;
};

// The environment of this program without the named variables.
std::vector<std::string> EnvironmentWithout(const std::vector<std::string>& names);

}  // namespace platform
