// Held while one of the user's files is read, changed and replaced, so that the changes of several terminals
// in the same moment follow each other. Short: the others wait for it, though not for long. Where locks can't
// be had, nobody waits.
#pragma once

#include "platform/files.h"
#include "terminal/core/base/user.h"

namespace terminal {

class UserFilesLock {
public:
    explicit UserFilesLock(const User& user);

private:
    // Given up with it.
    platform::File file_;
};

}  // namespace terminal
