#include "platform/child_process.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

#include "common/bytes.h"
#include "platform/files.h"
#include "platform/threads.h"

namespace platform {
namespace {

constexpr int kLookMillis = 10;

std::vector<char*> ListOf(const std::vector<std::string>& texts) {
    std::vector<char*> list;
    for (const std::string& text : texts) list.push_back(const_cast<char*>(text.c_str()));
    list.push_back(nullptr);
    return list;
}

bool Redirect(int handle, const char* file, int flags) {
    const int opened = open(file, flags | O_CLOEXEC, 0666);
    return opened >= 0 && dup2(opened, handle) >= 0 && fcntl(handle, F_SETFD, 0) == 0;
}

// In the new process, which may use nothing that takes a lock.
bool SettleIn(const Launch& launch, pid_t starter) {
    if (setsid() < 0 || prctl(PR_SET_PDEATHSIG, SIGTERM) != 0 || getppid() != starter) return false;
    if (!Redirect(STDIN_FILENO, "/dev/null", O_RDONLY)) return false;
    if (!launch.output.IsEmpty() &&
        (!Redirect(STDOUT_FILENO, launch.output.Real().c_str(), O_WRONLY | O_CREAT | O_APPEND) ||
         dup2(STDOUT_FILENO, STDERR_FILENO) < 0))
        return false;
    return launch.folder.IsEmpty() || chdir(launch.folder.Real().c_str()) == 0;
}

}  // namespace

ChildProcess::~ChildProcess() {
    Signal(SIGKILL);
    WaitForEnd(kForever);
}

Result ChildProcess::Start(const Launch& launch) {
    if (id_ != 0 || launch.command.empty()) return kBadArgument;
    const std::vector<char*> arguments = ListOf(launch.command);
    const std::vector<char*> variables = ListOf(launch.environment);
    // The pipe closes with a good start, and carries the error of a bad one.
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return LastError();
    File reader(ends[0]);
    File writer(ends[1]);
    const pid_t starter = getpid();
    const pid_t child = fork();
    if (child < 0) return LastError();
    if (child == 0) {
        if (SettleIn(launch, starter)) execve(arguments[0], arguments.data(), variables.data());
        const Result error = LastError();
        writer.Write(common::RecordBytes(error));
        _exit(EXIT_FAILURE);
    }
    id_ = child;
    writer.Close();
    Result result = kSuccess;
    reader.Read(common::MutableRecordBytes(result));
    if (Failed(result)) WaitForEnd(kForever);
    return result;
}

void ChildProcess::Signal(int signal) {
    if (id_ != 0 && !end_) kill(id_, signal);
}

std::optional<int> ChildProcess::WaitForEnd(int millis) {
    for (int waited = 0; id_ != 0 && !end_; waited += kLookMillis) {
        int status = 0;
        const pid_t ended = TEMP_FAILURE_RETRY(waitpid(id_, &status, millis == kForever ? 0 : WNOHANG));
        if (ended == id_)
            end_ = WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
        else if (ended < 0)
            end_ = EXIT_FAILURE;
        else if (waited >= millis || !SleepReal(kLookMillis))
            break;
    }
    return end_;
}

std::vector<std::string> EnvironmentWithout(const std::vector<std::string>& names) {
    std::vector<std::string> environment;
    for (char** entry = environ; *entry; ++entry) {
        const std::string_view variable = *entry;
        if (std::ranges::count(names, variable.substr(0, variable.find('='))) == 0)
            environment.emplace_back(variable);
    }
    return environment;
}

}  // namespace platform
