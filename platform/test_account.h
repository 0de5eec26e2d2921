// For tests: what the account of an office may do, as root has all rights.
#pragma once

#include <sys/syscall.h>
#include <unistd.h>

namespace platform {

constexpr uid_t kOfficeAccount = 1000;

// Only this thread's calls are that account's. Without root they stay those of whoever runs the test.
template <class Ask>
auto AskAsOffice(Ask ask) {
    const bool isRoot = geteuid() == 0;
    if (isRoot) syscall(SYS_setresuid, -1, kOfficeAccount, -1);
    const auto answer = ask();
    if (isRoot) syscall(SYS_setresuid, -1, 0, -1);
    return answer;
}

}  // namespace platform
