// For tests: files as the system shows those of a file server. It puts functions of its own in the place of
// the system's.
#pragma once

#include <fcntl.h>
#include <sched.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <map>
#include <string>

namespace platform {

// While one lives, the system remembers what it was told of a file and asks the server only when it must, as
// on NFS. And nobody replaces a file that is open here, as on Samba: it is deleted for that, and its name
// stays taken until it is closed. Who appends looks for the file's end first, as on Samba without leases.
class TestShare {
public:
    TestShare() { share = this; }
    TestShare(const TestShare&) = delete;
    TestShare& operator=(const TestShare&) = delete;
    ~TestShare() { share = nullptr; }

    // The number of the question about an open file, or read of one, that fails; from 1 on.
    int failingQuestion = 0;
    // So many fail from there on.
    int failures = 1;

    static bool Fails(const char* path) {
        if (!share || *path != '\0' || --share->failingQuestion > 0) return false;
        if (share->failingQuestion <= -share->failures) return false;
        errno = EIO;
        return true;
    }
    static bool Remembers(const char* path, int flags, struct statx& status) {
        if (!share || *path == '\0' || flags & AT_STATX_FORCE_SYNC || !share->known_.contains(path))
            return false;
        status = share->known_[path];
        return true;
    }
    static void Remember(const char* path, const struct statx& status) {
        if (share && *path != '\0') share->known_[path] = status;
    }
    static bool RefusesToReplace(const char* target) {
        if (!share || (FindHandle(target, "") < 0 && FindHandle(target, kDeleted) < 0)) return false;
        unlink(target);
        errno = EACCES;
        return true;
    }
    // Of a file that is deleted but not closed; -1 when there is none.
    static int FindDeleted(const char* path) {
        return share && *path != '\0' ? FindHandle(path, kDeleted) : -1;
    }

    static bool MustFindEnd(int file) {
        const int flags = share ? fcntl(file, F_GETFL) : 0;
        return flags & O_APPEND && fcntl(file, F_SETFL, flags & ~O_APPEND) == 0;
    }

private:
    static constexpr const char* kDeleted = " (deleted)";

    static int FindHandle(const char* path, const char* state) {
        const std::string wanted = std::filesystem::absolute(path).lexically_normal().string() + state;
        std::error_code error;
        for (const auto& handle : std::filesystem::directory_iterator("/proc/self/fd"))
            if (std::filesystem::read_symlink(handle, error) == wanted)
                return std::stoi(handle.path().filename());
        return -1;
    }

    static inline TestShare* share = nullptr;

    std::map<std::string, struct statx> known_;
};

}  // namespace platform

extern "C" {

[[gnu::used]] inline int statx(int folder, const char* path, int flags, unsigned mask,
                               struct statx* status) noexcept {
    using platform::TestShare;
    if (TestShare::Fails(path)) return -1;
    if (TestShare::Remembers(path, flags, *status)) return 0;
    auto result = static_cast<int>(syscall(SYS_statx, folder, path, flags, mask, status));
    if (const int deleted = result == 0 ? -1 : TestShare::FindDeleted(path); deleted >= 0)
        result = static_cast<int>(syscall(SYS_statx, deleted, "", AT_EMPTY_PATH, mask, status));
    if (result == 0) TestShare::Remember(path, *status);
    return result;
}

[[gnu::used]] inline ssize_t pread(int file, void* bytes, size_t size, off_t at) {
    return platform::TestShare::Fails("") ? -1 : syscall(SYS_pread64, file, bytes, size, at);
}

[[gnu::used]] inline ssize_t write(int file, const void* bytes, size_t size) {
    if (platform::TestShare::MustFindEnd(file)) {
        lseek(file, 0, SEEK_END);
        sched_yield();
    }
    return syscall(SYS_write, file, bytes, size);
}

[[gnu::used]] inline int rename(const char* from, const char* to) noexcept {
    return platform::TestShare::RefusesToReplace(to) ? -1 : static_cast<int>(syscall(SYS_rename, from, to));
}

}  // extern "C"
