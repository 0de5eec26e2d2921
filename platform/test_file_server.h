// For tests: a folder of this process as that of an office's file server, which stumbles now and then. It
// defines the system's calls, so only one test file of a program can include it.
#pragma once

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <climits>
#include <cstdarg>
#include <cstring>
#include <string>

namespace platform {

class TestFileServer {
public:
    enum class Mood { kSilent, kFails, kFailsCalls, kRefuses };

    // It begins with one of the calls for what has the folder in its path, and holds for so long: in
    // milliseconds of real time, or in calls. These can fail several times, a period of calls apart.
    TestFileServer(std::string folder, Mood mood, int firstCall, int length, int times = 1,
                   int period = INT_MAX)
        : folder_(std::move(folder)),
          mood_(mood),
          firstCall_(firstCall),
          length_(length),
          times_(times),
          period_(period) {
        server = this;
    }
    TestFileServer(const TestFileServer&) = delete;
    TestFileServer& operator=(const TestFileServer&) = delete;
    ~TestFileServer() { server = nullptr; }

    int CountCalls() const { return calls_; }

    static bool Fails(const char* path) {
        TestFileServer* const present = server;
        return present && strstr(path, present->folder_.c_str()) && present->FailsNow();
    }
    static bool Fails(int file) {
        char path[4096] = "";
        const std::string link = "/proc/self/fd/" + std::to_string(file);
        return server && readlink(link.c_str(), path, sizeof(path) - 1) > 0 && Fails(path);
    }

private:
    bool FailsNow() {
        const int call = ++calls_;
        if (call < firstCall_) return false;
        if (mood_ == Mood::kFailsCalls) {
            const int passed = call - firstCall_;
            if (passed / period_ >= times_ || passed % period_ >= length_) return false;
            errno = ESTALE;
            return true;
        }
        timespec now{};
        clock_gettime(CLOCK_MONOTONIC, &now);
        const int64_t tick = now.tv_sec * 1000 + now.tv_nsec / 1'000'000;
        int64_t none = 0;
        end_.compare_exchange_strong(none, tick + length_);
        const int64_t left = end_ - tick;
        if (left <= 0) return false;
        if (mood_ == Mood::kSilent) usleep(static_cast<useconds_t>(left) * 1000);
        errno = mood_ == Mood::kRefuses ? EACCES : ESTALE;
        return mood_ != Mood::kSilent;
    }

    static inline std::atomic<TestFileServer*> server = nullptr;

    const std::string folder_;
    const Mood mood_;
    const int firstCall_;
    const int length_;
    const int times_;
    const int period_;
    std::atomic<int> calls_ = 0;
    std::atomic<int64_t> end_ = 0;
};

}  // namespace platform

extern "C" {

int openat(int folder, const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = va_arg(more, mode_t);
    va_end(more);
    if (platform::TestFileServer::Fails(path)) return -1;
    return static_cast<int>(syscall(SYS_openat, folder, path, flags, mode));
}
int open(const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = va_arg(more, mode_t);
    va_end(more);
    return openat(AT_FDCWD, path, flags, mode);
}
int access(const char* path, int mode) noexcept {
    if (platform::TestFileServer::Fails(path)) return -1;
    return static_cast<int>(syscall(SYS_faccessat, AT_FDCWD, path, mode));
}
int lstat(const char* path, struct stat* status) noexcept {
    if (platform::TestFileServer::Fails(path)) return -1;
    return static_cast<int>(syscall(SYS_newfstatat, AT_FDCWD, path, status, AT_SYMLINK_NOFOLLOW));
}
int statx(int folder, const char* path, int flags, unsigned mask, struct statx* status) noexcept {
    using platform::TestFileServer;
    if (*path ? TestFileServer::Fails(path) : TestFileServer::Fails(folder)) return -1;
    return static_cast<int>(syscall(SYS_statx, folder, path, flags, mask, status));
}
ssize_t read(int file, void* bytes, size_t size) {
    if (platform::TestFileServer::Fails(file)) return -1;
    return syscall(SYS_read, file, bytes, size);
}
ssize_t pread(int file, void* bytes, size_t size, off_t at) {
    if (platform::TestFileServer::Fails(file)) return -1;
    return syscall(SYS_pread64, file, bytes, size, at);
}
ssize_t pwrite(int file, const void* bytes, size_t size, off_t at) {
    if (platform::TestFileServer::Fails(file)) return -1;
    return syscall(SYS_pwrite64, file, bytes, size, at);
}
int ftruncate(int file, off_t size) noexcept {
    if (platform::TestFileServer::Fails(file)) return -1;
    return static_cast<int>(syscall(SYS_ftruncate, file, size));
}
int unlink(const char* path) noexcept {
    if (platform::TestFileServer::Fails(path)) return -1;
    return static_cast<int>(syscall(SYS_unlinkat, AT_FDCWD, path, 0));
}
int mkdir(const char* path, mode_t mode) noexcept {
    if (platform::TestFileServer::Fails(path)) return -1;
    return static_cast<int>(syscall(SYS_mkdirat, AT_FDCWD, path, mode));
}
int rename(const char* path, const char* to) noexcept {
    if (platform::TestFileServer::Fails(path)) return -1;
    return static_cast<int>(syscall(SYS_renameat2, AT_FDCWD, path, AT_FDCWD, to, 0));
}
int renameat2(int folder, const char* path, int toFolder, const char* to, unsigned flags) noexcept {
    if (platform::TestFileServer::Fails(path)) return -1;
    return static_cast<int>(syscall(SYS_renameat2, folder, path, toFolder, to, flags));
}
}
