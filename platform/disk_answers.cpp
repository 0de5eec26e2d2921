#include "platform/disk_answers.h"

#include "common/text.h"
#include "platform/files.h"
#include "platform/process.h"

namespace platform {
namespace {

thread_local std::atomic<uint32_t>* answers = nullptr;
thread_local const std::function<void()>* heardAnswer = nullptr;
thread_local uint32_t serverFailures = 0;

}  // namespace

bool IsServerFailure(Result result) {
    if (IsAnswer(result)) return false;
    for (const int number : {EBADF, EDQUOT, EEXIST, EFBIG, EINVAL, EISDIR, ELOOP, ENAMETOOLONG, ENODATA,
                             ENOLCK, ENOSPC, ENOSYS, ENOTEMPTY, ENOTSUP, EPERM, EROFS})
        if (result == SystemError(number)) return false;
    return true;
}

void CountDiskAnswers(std::atomic<uint32_t>* count) { answers = count; }

void HearDiskAnswers(const std::function<void()>* heard) { heardAnswer = heard; }

uint32_t CountServerFailures() { return serverFailures; }

void NoteAnswer(Result result) {
    if (answers && IsAnswer(result)) ++*answers;
    if (heardAnswer && IsAnswer(result)) (*heardAnswer)();
    if (IsServerFailure(result)) ++serverFailures;
}

// A new name each time, since the system may remember which ones are missing.
bool DoesServerAnswer(const std::string& path) {
    static std::atomic<unsigned> count;
    const std::string nobodys = common::Format("~%d-%u.no", ProcessId(), ++count);
    FileInfo info;
    return IsAnswer(GetFileInfo(Folder(FolderPart(path)).File(nobodys), info));
}

}  // namespace platform
