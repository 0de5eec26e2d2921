#include "platform/process.h"

#include <sched.h>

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

}  // namespace platform
