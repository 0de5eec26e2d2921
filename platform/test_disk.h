// For tests: a disk that does otherwise than the machine's own. The functions below stand in the place of the
// system's and ask it first. What it does say test_file_server.h (a server that stumbles),
// test_server_locks.h (one on which several machines lock files) and test_share.h (one whose answers the
// system remembers).
#pragma once

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <string>

namespace platform {

enum FileUse { kAsks, kReads, kWrites };

// By the file's name or, when that is null, by its handle.
struct FileCall {
    FileUse use;
    const char* name = nullptr;
    int file = -1;
    // What is read or written, as far as the call says it.
    off_t at = 0;
    size_t size = 0;

    std::string Path() const {
        if (name) return name;
        char path[4096];
        const std::string link = "/proc/self/fd/" + std::to_string(file);
        return {path, static_cast<size_t>(std::max<ssize_t>(readlink(link.c_str(), path, sizeof(path)), 0))};
    }
};

// While one lives, all threads of the program ask it.
class TestDisk {
public:
    TestDisk() { present = this; }
    TestDisk(const TestDisk&) = delete;
    TestDisk& operator=(const TestDisk&) = delete;
    virtual ~TestDisk() { present = nullptr; }

    // Both are asked before the call is made. Errno then says why it fails.
    virtual bool Fails(const FileCall& /*call*/) { return false; }
    virtual bool RefusesToReplace(const char* /*path*/) { return false; }
    // When the call has been made: it fails all the same, as a server's answer may get lost.
    virtual bool LosesAnswer(const FileCall& /*call*/) { return false; }
    // To a question about a named file, which the system has answered with this result and status.
    virtual int Answer(const char* /*path*/, int /*flags*/, int result, struct statx& /*status*/) {
        return result;
    }
    virtual int Lock(int file, int command, struct flock* range) {
        return static_cast<int>(syscall(SYS_fcntl, file, command, range));
    }
    // Before it is closed. False, with errno, when that fails.
    virtual bool Close(int /*file*/) { return true; }

    static inline std::atomic<TestDisk*> present = nullptr;
};

template <class... Arguments>
ssize_t Call(const FileCall& call, long number, Arguments... arguments) {
    TestDisk* const disk = TestDisk::present;
    if (disk && disk->Fails(call)) return -1;
    const ssize_t result = syscall(number, arguments...);
    return disk && disk->LosesAnswer(call) ? -1 : result;
}

// Weak, as several sources of a program may have them.
extern "C" {

[[gnu::weak]] int openat(int folder, const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = va_arg(more, mode_t);
    va_end(more);
    const FileUse use = (flags & O_ACCMODE) == O_RDONLY ? kReads : kWrites;
    return Call({use, path}, SYS_openat, folder, path, flags, mode);
}
[[gnu::weak]] int open(const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = va_arg(more, mode_t);
    va_end(more);
    return openat(AT_FDCWD, path, flags, mode);
}
[[gnu::weak]] int access(const char* path, int mode) noexcept {
    return Call({kAsks, path}, SYS_faccessat, AT_FDCWD, path, mode);
}
[[gnu::weak]] int lstat(const char* path, struct stat* status) noexcept {
    return Call({kAsks, path}, SYS_newfstatat, AT_FDCWD, path, status, AT_SYMLINK_NOFOLLOW);
}
[[gnu::weak]] int statx(int folder, const char* path, int flags, unsigned mask,
                        struct statx* status) noexcept {
    const char* const name = *path ? path : nullptr;
    const int result = Call({kAsks, name, folder}, SYS_statx, folder, path, flags, mask, status);
    TestDisk* const disk = TestDisk::present;
    return disk && name ? disk->Answer(name, flags, result, *status) : result;
}
[[gnu::weak]] ssize_t read(int file, void* bytes, size_t size) {
    return Call({.use = kReads, .file = file}, SYS_read, file, bytes, size);
}
[[gnu::weak]] ssize_t pread(int file, void* bytes, size_t size, off_t at) {
    return Call({kReads, nullptr, file, at, size}, SYS_pread64, file, bytes, size, at);
}
[[gnu::weak]] ssize_t write(int file, const void* bytes, size_t size) {
    return Call({.use = kWrites, .file = file}, SYS_write, file, bytes, size);
}
[[gnu::weak]] ssize_t pwrite(int file, const void* bytes, size_t size, off_t at) {
    return Call({kWrites, nullptr, file, at, size}, SYS_pwrite64, file, bytes, size, at);
}
[[gnu::weak]] int ftruncate(int file, off_t size) noexcept {
    return Call({.use = kWrites, .file = file}, SYS_ftruncate, file, size);
}
[[gnu::weak]] int sync_file_range(int file, off_t at, off_t size, unsigned flags) {
    return Call({kWrites, nullptr, file, at, 0}, SYS_sync_file_range, file, at, size, flags);
}
[[gnu::weak]] int unlink(const char* path) noexcept {
    return Call({kWrites, path}, SYS_unlinkat, AT_FDCWD, path, 0);
}
[[gnu::weak]] int mkdir(const char* path, mode_t mode) noexcept {
    return Call({kWrites, path}, SYS_mkdirat, AT_FDCWD, path, mode);
}
[[gnu::weak]] int renameat2(int folder, const char* path, int toFolder, const char* to,
                            unsigned flags) noexcept {
    return Call({kWrites, path}, SYS_renameat2, folder, path, toFolder, to, flags);
}
[[gnu::weak]] int rename(const char* path, const char* to) noexcept {
    TestDisk* const disk = TestDisk::present;
    return disk && disk->RefusesToReplace(to) ? -1 : renameat2(AT_FDCWD, path, AT_FDCWD, to, 0);
}
[[gnu::weak]] int close(int file) {
    TestDisk* const disk = TestDisk::present;
    const int failure = disk && !disk->Close(file) ? errno : 0;
    const int result = syscall(SYS_close, file);
    if (failure == 0) return result;
    errno = failure;
    return -1;
}
[[gnu::weak]] int fcntl(int file, int command, ...) {
    va_list more;
    va_start(more, command);
    void* const argument = va_arg(more, void*);
    va_end(more);
    TestDisk* const disk = TestDisk::present;
    if (!disk || (command != F_OFD_SETLK && command != F_OFD_GETLK))
        return syscall(SYS_fcntl, file, command, argument);
    return disk->Lock(file, command, static_cast<struct flock*>(argument));
}

}  // extern "C"

}  // namespace platform
