// For tests: a built program in a process of its own, which doesn't outlive the test.
#pragma once

#include <sys/resource.h>

#include <csignal>
#include <stdexcept>
#include <utility>

#include "platform/child_process.h"
#include "platform/test_wait.h"
#include "platform/threads.h"

namespace platform {

class TestProgram {
public:
    // The program's path in our texts, its arguments as the system takes them, and its whole environment.
    TestProgram(std::vector<std::string> command, std::vector<std::string> environment)
        : TestProgram(Launch{std::move(command), std::move(environment)}) {}
    explicit TestProgram(Launch launch) {
        launch.command[0] = Path(launch.command[0]).Real();
        const rlimit noCore{0, 0};
        setrlimit(RLIMIT_CORE, &noCore);
        if (Failed(process_.Start(launch))) throw std::runtime_error("no program " + launch.command[0]);
    }

    // The exit code, or the negative signal that it died of. With 0 it only waits.
    int End(int signal) {
        process_.Signal(signal);
        return process_.WaitForEnd(kForever).value();
    }

private:
    ChildProcess process_;
};

// For what the files of a running program tell: to read them all the time would slow it down.
template <class Condition>
bool Await(Condition condition) {
    return Eventually(condition, std::chrono::milliseconds(20));
}

}  // namespace platform
