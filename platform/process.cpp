#include "platform/process.h"

#include <link.h>
#include <malloc.h>
#include <sched.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <termios.h>

#include <algorithm>
#include <vector>

#include "common/text.h"
#include "platform/files.h"

namespace platform {
namespace {

// The number of threads that had other processors, or a failure.
Result BindThreads(const cpu_set_t& processors) {
    std::vector<FolderEntry> threads;
    if (const Result result = ListFolder("/proc/self/task/*", threads); Failed(result)) return result;
    int moved = 0;
    for (const FolderEntry& thread : threads) {
        const pid_t id = common::ParseInt(thread.name);
        cpu_set_t before;
        if (sched_getaffinity(id, sizeof(before), &before) == 0 && CPU_EQUAL(&before, &processors)) continue;
        if (sched_setaffinity(id, sizeof(processors), &processors) == 0)
            ++moved;
        else if (errno != ESRCH)
            return LastError();
    }
    return moved;
}

}  // namespace

Result BindToOneProcessor() {
    cpu_set_t processors;
    if (sched_getaffinity(ProcessId(), sizeof(processors), &processors) != 0) return LastError();
    if (CPU_COUNT(&processors) <= 1) return kSuccess;
    int lowest = 0;
    while (!CPU_ISSET(lowest, &processors)) ++lowest;
    CPU_ZERO(&processors);
    CPU_SET(lowest, &processors);

    // A new thread takes after the one that starts it, which may not have had its turn yet.
    Result moved;
    do {
        moved = BindThreads(processors);
    } while (moved > 0);
    return Failed(moved) ? moved : kSuccess;
}

int RaiseOpenFileLimit() {
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    const rlimit raised{limit.rlim_max, limit.rlim_max};
    if (setrlimit(RLIMIT_NOFILE, &raised) == 0) limit = raised;
    return static_cast<int>(std::min<rlim_t>(limit.rlim_cur, INT32_MAX));
}

void KeepProgramInMemory() {
    const auto lock = [](dl_phdr_info* program, size_t, void*) {
        for (int i = 0; i < program->dlpi_phnum; ++i)
            if (const auto& part = program->dlpi_phdr[i]; part.p_type == PT_LOAD)
                mlock(reinterpret_cast<const void*>(program->dlpi_addr + part.p_vaddr), part.p_filesz);
        // The first is the program, and the others are its libraries.
        return 1;
    };
    dl_iterate_phdr(lock, nullptr);
}

void ReturnFreedMemory() { malloc_trim(0); }

Result BecomeOwnerOf(const Path& path) {
    struct stat found;
    const bool isDone = geteuid() != 0 || (stat(path.Real().c_str(), &found) == 0 &&
                                           setgid(found.st_gid) == 0 && setuid(found.st_uid) == 0);
    return isDone ? kSuccess : LastError();
}

Result RunProgram(const Path& program) {
    const std::string file = program.Real().starts_with('/') ? program.Real() : "./" + program.Real();
    if (access(file.c_str(), X_OK) != 0) return LastError();
    const char* const command[] = {"/bin/sh", "-c", "exec \"$0\"", file.c_str(), nullptr};
    pid_t child = 0;
    if (const int error =
            posix_spawn(&child, command[0], nullptr, nullptr, const_cast<char**>(command), environ))
        return SystemError(error);
    int status = 0;
    while (waitpid(child, &status, 0) < 0)
        if (errno != EINTR) return LastError();
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

void WaitForConsoleKey() {
    termios before;
    if (tcgetattr(STDIN_FILENO, &before) != 0) return;
    // Ctrl+C is a key like any other: as a signal it would leave the terminal without its echo.
    termios single = before;
    single.c_lflag &= ~(ICANON | ECHO | ISIG);
    single.c_cc[VMIN] = 1;
    single.c_cc[VTIME] = 0;
    tcsetattr(STDIN_FILENO, TCSAFLUSH, &single);
    char key;
    while (read(STDIN_FILENO, &key, 1) < 0 && errno == EINTR) continue;
    tcsetattr(STDIN_FILENO, TCSAFLUSH, &before);
}

}  // namespace platform
