// Tells whoever waits for a thread whether the disk goes on answering it: that alone shows a slow server from
// one that hangs. Files, folders and paths note each answer here.
#pragma once

#include <atomic>
#include <cstdint>
#include <system_error>

#include "platform/errors.h"

namespace platform {

// Whether it tells of the file. With any other failure the server may be at fault.
constexpr bool IsAnswer(Result result) {
    return !Failed(result) || result == kNotFound || result == kAccessDenied || result == kWouldBlock ||
           result == SystemError(ENOTDIR);
}

// Counts what the disk answers to the calling thread from now on; null ends that.
void CountDiskAnswers(std::atomic<uint32_t>* count);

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
