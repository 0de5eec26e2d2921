#include "platform/fresh_reads.h"

#include <fcntl.h>

namespace platform {

Result FreshReads::ReadAt(int64_t offset, common::MutableBytes record) const {
    // All of it: of a part, the system keeps the pages that go beyond.
    if (isOnServer_) posix_fadvise(file_.Handle(), 0, 0, POSIX_FADV_DONTNEED);
    return file_.ReadAt(offset, record);
}

}  // namespace platform
