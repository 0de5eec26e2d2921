// Reads a file while others write it, perhaps on other machines. This one remembers what it has read from a
// file server, and would give it again: late, or the same half of a record time after time.
#pragma once

#include "platform/files.h"

namespace platform {

// The file must outlive it.
class FreshReads {
public:
    explicit FreshReads(const File& file)
        : file_(file), isOnServer_(file.GetServer() != File::Server::kNone) {}

    // As File::ReadAt, but what the disk or the server has now.
    Result ReadAt(int64_t offset, common::MutableBytes record) const;

private:
    const File& file_;
    const bool isOnServer_;
};

}  // namespace platform
