#include "platform/named_mutex.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "common/text.h"

namespace platform {
namespace {

// Two bytes of an empty shared file are locked: one by all who have the name open, one by the holder.
constexpr off_t kUsersByte = 0;
constexpr off_t kHolderByte = 1;

bool LockByte(int handle, int command, short type, off_t byte) {
    const struct flock range = {type, SEEK_SET, byte, 1, 0};
    while (fcntl(handle, command, &range) != 0)
        if (errno != EINTR) return false;
    return true;
}

bool IsOnlyUser(int handle) { return LockByte(handle, F_OFD_SETLK, F_WRLCK, kUsersByte); }

bool IsRemoved(int handle) {
    struct stat status;
    return fstat(handle, &status) == 0 && status.st_nlink == 0;
}

}  // namespace

Result NamedMutex::Create(std::string_view name) {
    Close();
    systemName_ = "/mdx-mutex-" + std::to_string(getuid()) + "-" + common::ToHex(common::BytesOf(name));
    for (;;) {
        handle_ = shm_open(systemName_.c_str(), O_RDWR | O_CREAT, S_IRUSR | S_IWUSR);
        if (handle_ < 0) return LastError();
        const Result joined = LockByte(handle_, F_OFD_SETLKW, F_RDLCK, kUsersByte) ? kSuccess : LastError();
        // Its last user may have removed the file while this one was opening it.
        if (!Failed(joined) && !IsRemoved(handle_)) return kSuccess;
        close(handle_);
        handle_ = -1;
        if (Failed(joined)) return joined;
    }
}

// The file alone proves nothing: a program that died has left it behind.
Result NamedMutex::Open(std::string_view name) {
    const Result result = Create(name);
    if (Failed(result) || !IsOnlyUser(handle_)) return result;
    Close();
    return kNotFound;
}

void NamedMutex::Close() {
    if (handle_ < 0) return;
    while (Unlock()) continue;
    if (IsOnlyUser(handle_)) shm_unlink(systemName_.c_str());
    close(handle_);
    handle_ = -1;
}

Result NamedMutex::Lock() {
    std::unique_lock lock(threads_);
    if (depth_ == 0 && !LockByte(handle_, F_OFD_SETLKW, F_WRLCK, kHolderByte)) return LastError();
    ++depth_;
    lock.release();
    return kSuccess;
}

bool NamedMutex::Unlock() {
    const std::unique_lock lock(threads_, std::try_to_lock);
    if (!lock || depth_ == 0) return false;
    if (--depth_ == 0) LockByte(handle_, F_OFD_SETLK, F_UNLCK, kHolderByte);
    threads_.unlock();
    return true;
}

}  // namespace platform
