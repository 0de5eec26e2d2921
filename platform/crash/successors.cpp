#include "platform/crash/successors.h"

#include <poll.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

#include "platform/paths.h"

namespace platform {
namespace {

std::vector<std::string> ReadArguments() {
    std::vector<std::string> arguments;
    std::ifstream file("/proc/self/cmdline");
    for (std::string argument; std::getline(file, argument, '\0');) arguments.push_back(argument);
    return arguments;
}

std::vector<std::string> ReadVariables() {
    std::vector<std::string> variables;
    for (char** variable = environ; variable && *variable; ++variable) variables.emplace_back(*variable);
    return variables;
}

std::vector<const char*> PointersTo(const std::vector<std::string>& texts) {
    std::vector<const char*> pointers;
    for (const std::string& text : texts) pointers.push_back(text.c_str());
    pointers.push_back(nullptr);
    return pointers;
}

// What is ignored stays so, as under nohup.
void ResetSignals() {
    for (int number = 1; number < NSIG; ++number)
        if (std::signal(number, SIG_DFL) == SIG_IGN) std::signal(number, SIG_IGN);
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
}

// Only the handle tells that the last thread has closed its sockets; the change of parent comes a little
// earlier and must do where the kernel gives none.
void WaitForEndOf(pid_t parent) {
    constexpr int kPauseMillis = 100;
    pollfd process{static_cast<int>(syscall(SYS_pidfd_open, parent, 0)), POLLIN, 0};
    if (process.fd >= 0) poll(&process, 1, -1);
    while (getppid() == parent) poll(nullptr, 0, kPauseMillis);
}

}  // namespace

Successors::Successors(std::string programFile)
    : programFile_(std::move(programFile)),
      folder_(Path(CurrentFolder()).Real()),
      argumentTexts_(ReadArguments()),
      variableTexts_(ReadVariables()),
      arguments_(PointersTo(argumentTexts_)),
      variables_(PointersTo(variableTexts_)) {
    variables_.insert(variables_.begin(), nullptr);
}

// _Fork, unlike fork, takes none of the C library's locks.
void Successors::Start(const char* noticeVariable, bool restart) {
    const pid_t crashed = getpid();
    if ((!noticeVariable && !restart) || _Fork() != 0) return;

    ResetSignals();
    WaitForEndOf(crashed);
    if (noticeVariable && (!restart || _Fork() == 0)) {
        const char* const arguments[] = {programFile_.c_str(), nullptr};
        variables_[0] = noticeVariable;
        Run(arguments, variables_.data());
    } else if (chdir(folder_.c_str()) == 0) {
        // In another folder it would find other settings and other data.
        Run(arguments_.data(), variables_.data() + 1);
    }
    _exit(EXIT_FAILURE);
}

void Successors::Run(const char* const* arguments, const char* const* environment) const {
    execve(programFile_.c_str(), const_cast<char* const*>(arguments), const_cast<char* const*>(environment));
}

}  // namespace platform
