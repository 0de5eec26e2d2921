// Held while one of the user's files is read, changed and replaced, so that the changes of several terminals
// in the same moment follow each other. Short: the others wait for it, though not for long. Where locks can't
// be had, nobody waits.
#pragma once

#include "terminal/core/base/disk_calls.h"
#include "terminal/core/base/user.h"

namespace terminal {

class UserFilesLock {
public:
    explicit UserFilesLock(const User& user);
    UserFilesLock(const UserFilesLock&) = delete;
    UserFilesLock& operator=(const UserFilesLock&) = delete;
    ~UserFilesLock();

    // Fails while another terminal has it, or the disk doesn't answer. Nothing may be written then.
    platform::Result GetResult() const { return result_; }
    // A write keeps it, and so the lock, until it has ended, however late.
    std::shared_ptr<platform::File> Share() const { return file_; }

private:
    const std::string path_;
    platform::Result result_ = platform::kSuccess;
    std::shared_ptr<platform::File> file_;
};

}  // namespace terminal
