// Tells whoever waits for a thread whether the disk goes on answering it: that alone shows a slow server from
// one that hangs. And tells a file that is missing or damaged from one whose server has only stumbled. Files,
// folders and paths note each answer here.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <system_error>
#include <type_traits>

#include "platform/errors.h"

namespace platform {

// Whether it tells of the file.
constexpr bool IsAnswer(Result result) {
    return !Failed(result) || result == kNotFound || result == kAccessDenied || result == kWouldBlock ||
           result == SystemError(ENOTDIR);
}

// Whether it tells nothing of the file, the disk or the call: the server may be at fault.
bool IsServerFailure(Result result);

// Counts what the disk answers to the calling thread from now on; null ends that.
void CountDiskAnswers(std::atomic<uint32_t>* count);

// Calls this at each answer of the disk to the calling thread, from now on; null ends that. Not kept here:
// what a thread must destroy at its end would hold a driver's library in memory.
void HearDiskAnswers(const std::function<void()>* heard);

// How many of this thread's calls have failed by it so far.
uint32_t CountServerFailures();

// Whether the folder's server answers. The path ends in a separator or leads to a file in the folder.
bool DoesServerAnswer(const std::string& path);

// What is concluded from files in the folder, or from missing ones. Nothing while their server can't tell: to
// be asked again later. Behind a server's failure the question is put once more, and has to bear that: a
// failure that stays while the server answers is the files' own.
template <class Ask>
std::optional<std::invoke_result_t<Ask&>> AskServer(const std::string& path, Ask ask) {
    for (bool isSecond = false;; isSecond = true) {
        const uint32_t failures = CountServerFailures();
        auto answer = ask();
        if (CountServerFailures() == failures) return answer;
        if (!DoesServerAnswer(path)) return {};
        if (isSecond) return answer;
    }
}

void NoteAnswer(Result result);
inline void NoteAnswer(const std::error_code& error) {
    NoteAnswer(error ? SystemError(error.value()) : kSuccess);
}
// Of a system call that is negative after a failure; it is given on, and errno stays.
template <class Status>
Status Answered(Status status) {
    NoteAnswer(status < 0 ? LastError() : kSuccess);
    return status;
}

}  // namespace platform
