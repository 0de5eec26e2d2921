// For tests: a built program in a process of its own, which doesn't outlive the test.
#pragma once

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <string>
#include <utility>
#include <vector>

#include "platform/threads.h"

namespace platform {

class TestProgram {
public:
    // The program's file and its arguments, and its whole environment.
    TestProgram(std::vector<std::string> command, std::vector<std::string> environment) {
        const std::vector<char*> arguments = ListOf(command);
        const std::vector<char*> variables = ListOf(environment);
        if ((id_ = fork()) != 0) return;
        const rlimit noCore{0, 0};
        setrlimit(RLIMIT_CORE, &noCore);
        execve(arguments[0], arguments.data(), variables.data());
        _exit(127);
    }
    TestProgram(const TestProgram&) = delete;
    TestProgram& operator=(const TestProgram&) = delete;
    ~TestProgram() {
        if (id_ > 0) End(SIGKILL);
    }

    // The exit code, or the negative signal that it died of. With 0 it only waits.
    int End(int signal) {
        int status = 0;
        kill(id_, signal);
        waitpid(std::exchange(id_, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
    }

private:
    static std::vector<char*> ListOf(std::vector<std::string>& texts) {
        std::vector<char*> list;
        for (std::string& text : texts) list.push_back(text.data());
        list.push_back(nullptr);
        return list;
    }

    pid_t id_ = 0;
};

// Only a failing test waits to the end.
template <class Condition>
bool Await(Condition condition) {
    for (int i = 0; i < 2000 && !condition(); ++i) SleepReal(20);
    return condition();
}

}  // namespace platform
