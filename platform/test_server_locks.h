// For tests: the locks of files on a file server, for which the program stands as several machines. It puts
// functions of its own in the place of the system's, so only one source of a program includes it.
#pragma once

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>

namespace platform {

class TestServerLocks {
public:
    // Whose calls those of this thread are; 0 for the test itself, for which none of this holds.
    static inline thread_local int machine = 0;
    // What one machine has locked, another one can neither read nor write. A handle that asks for what it has
    // locked itself loses it, and who closes a second handle for writing loses the locks of both.
    static inline bool bindsLocks = false;
    // It can't reach the server, and each of its calls there fails. With EROFS only writes do, and with any
    // other error only what has the file's path, not its handle.
    static inline int awayMachine = 0;
    static inline int awayError = EHOSTDOWN;
    // Told of each write before it is made, which waits until this returns.
    static inline std::function<void(const std::string& path)> onWrite;

    // The machine couldn't be reached for too long: others may have its locks, and its handles that had one
    // fail from now on.
    static void GiveUpLocksOf(int owner) {
        const std::scoped_lock hold(Known().lock);
        for (auto& [file, handle] : Known().all) {
            if (handle.owner != owner) continue;
            GiveUp(file, handle);
            handle.fails = true;
        }
    }

    static int Lock(int file, int command, struct flock* range) {
        if (Fails(file)) return -1;
        if (range->l_type != F_UNLCK && LosesOwn(file, range->l_start)) {
            errno = EACCES;
            // To ask is to lock it for a moment.
            return command == F_OFD_GETLK ? 0 : -1;
        }
        const int result = static_cast<int>(syscall(SYS_fcntl, file, command, range));
        struct stat status;
        if (machine == 0 || command != F_OFD_SETLK || result != 0 || fstat(file, &status) != 0) return result;
        const std::scoped_lock hold(Known().lock);
        Handle& handle = Known().all[file];
        handle.owner = machine;
        handle.inode = status.st_ino;
        if (range->l_type == F_UNLCK)
            handle.offsets.erase(range->l_start);
        else
            handle.offsets.insert(range->l_start);
        return result;
    }
    static bool Refuses(int file, short type, off_t at, size_t size) {
        if (type == F_WRLCK && machine != 0 && onWrite) onWrite(PathOf(file));
        if (Fails(file, type == F_WRLCK)) return true;
        struct flock range {};
        range.l_type = type;
        range.l_start = at;
        range.l_len = static_cast<off_t>(size);
        if (machine == 0 || !bindsLocks || size == 0 || syscall(SYS_fcntl, file, F_OFD_GETLK, &range) != 0 ||
            range.l_type == F_UNLCK)
            return false;
        errno = EACCES;
        return true;
    }
    static void Close(int file) {
        struct stat status;
        const bool writes = (syscall(SYS_fcntl, file, F_GETFL) & O_ACCMODE) == O_RDWR;
        const bool losesOthers = machine != 0 && bindsLocks && writes && fstat(file, &status) == 0;
        const std::scoped_lock hold(Known().lock);
        Known().all.erase(file);
        if (!losesOthers) return;
        for (auto& [other, handle] : Known().all)
            if (handle.owner == machine && handle.inode == status.st_ino) GiveUp(other, handle);
    }
    static bool IsAway(const std::string& path, bool writes) {
        const bool isAway = machine != 0 && machine == awayMachine && (writes || awayError != EROFS) &&
                            path.find("/realtime/") != path.npos;
        if (isAway) errno = awayError;
        return isAway;
    }

private:
    struct Handle {
        int owner = 0;
        ino_t inode = 0;
        std::set<off_t> offsets;
        bool fails = false;
    };

    static void GiveUp(int file, Handle& handle) {
        struct flock all {};
        all.l_type = F_UNLCK;
        syscall(SYS_fcntl, file, F_OFD_SETLK, &all);
        handle.offsets.clear();
    }
    static bool LosesOwn(int file, off_t offset) {
        const std::scoped_lock hold(Known().lock);
        const auto found = Known().all.find(file);
        const bool loses = bindsLocks && found != Known().all.end() && found->second.offsets.contains(offset);
        if (loses) GiveUp(file, found->second);
        return loses;
    }
    static bool Fails(int file, bool writes = false) {
        const bool holdsForHandles = awayError == EHOSTDOWN || awayError == EROFS;
        if (awayMachine != 0 && holdsForHandles && IsAway(PathOf(file), writes)) return true;
        const std::scoped_lock hold(Known().lock);
        const auto found = Known().all.find(file);
        if (found == Known().all.end() || !found->second.fails) return false;
        errno = EIO;
        return true;
    }
    static std::string PathOf(int file) {
        char path[4096];
        const ssize_t length =
            readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof(path));
        return {path, static_cast<size_t>(std::max<ssize_t>(length, 0))};
    }

    // Files are opened and closed before this program's variables are made, and behind them.
    struct Handles {
        std::mutex lock;
        std::map<int, Handle> all;
    };
    static Handles& Known() {
        static Handles& known = *new Handles;
        return known;
    }
};

}  // namespace platform

extern "C" {

ssize_t pread(int file, void* bytes, size_t size, off_t at) {
    return platform::TestServerLocks::Refuses(file, F_RDLCK, at, size)
               ? -1
               : syscall(SYS_pread64, file, bytes, size, at);
}

ssize_t pwrite(int file, const void* bytes, size_t size, off_t at) {
    return platform::TestServerLocks::Refuses(file, F_WRLCK, at, size)
               ? -1
               : syscall(SYS_pwrite64, file, bytes, size, at);
}

int ftruncate(int file, off_t size) noexcept {
    return platform::TestServerLocks::Refuses(file, F_WRLCK, size, 0)
               ? -1
               : static_cast<int>(syscall(SYS_ftruncate, file, size));
}

int close(int file) {
    platform::TestServerLocks::Close(file);
    return static_cast<int>(syscall(SYS_close, file));
}

int open(const char* path, int flags, ...) {
    va_list more;
    va_start(more, flags);
    const mode_t mode = va_arg(more, mode_t);
    va_end(more);
    if (platform::TestServerLocks::IsAway(path, (flags & O_ACCMODE) != O_RDONLY)) return -1;
    return static_cast<int>(syscall(SYS_openat, AT_FDCWD, path, flags, mode));
}

int statx(int folder, const char* path, int flags, unsigned mask, struct statx* status) noexcept {
    if (*path && platform::TestServerLocks::IsAway(path, false)) return -1;
    return static_cast<int>(syscall(SYS_statx, folder, path, flags, mask, status));
}

int fcntl(int file, int command, ...) {
    va_list arguments;
    va_start(arguments, command);
    void* const argument = va_arg(arguments, void*);
    va_end(arguments);
    if (command == F_OFD_SETLK || command == F_OFD_GETLK)
        return platform::TestServerLocks::Lock(file, command, static_cast<struct flock*>(argument));
    return static_cast<int>(syscall(SYS_fcntl, file, command, argument));
}

}  // extern "C"
