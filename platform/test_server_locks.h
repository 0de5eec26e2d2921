// For tests: a file server on which several machines lock files, and this program is all of them. It may keep
// others from what is locked, take locks away, and be out of reach for one machine.
#pragma once

#include <functional>
#include <map>
#include <mutex>
#include <set>

#include "platform/test_disk.h"

namespace platform {

class TestServerLocks : public TestDisk {
public:
    // Whose calls those of this thread are; 0 for the test itself, for which none of this holds.
    static inline thread_local int machine = 0;
    // What one machine has locked, another one can neither read nor write. A handle that asks for what it has
    // locked itself loses it, and who closes a second handle for writing loses the locks of both.
    bool bindsLocks = false;
    // It can't reach the server, and each of its calls there fails. With EROFS only writes do, and with any
    // other error only what has the file's path, not its handle.
    int awayMachine = 0;
    int awayError = EHOSTDOWN;
    // Told of each write before it is made, which waits until this returns.
    std::function<void(const std::string& path)> onWrite;

    // The machine couldn't be reached for too long: others may have its locks, and its handles that had one
    // fail from now on.
    void GiveUpLocksOf(int owner) {
        const std::scoped_lock hold(lock_);
        for (auto& [file, handle] : handles_) {
            if (handle.owner != owner) continue;
            GiveUp(file, handle);
            handle.fails = true;
        }
    }

private:
    struct Handle {
        int owner = 0;
        ino_t inode = 0;
        std::set<off_t> offsets;
        bool fails = false;
    };

    bool Fails(const FileCall& call) override {
        // What an open file is the system remembers.
        if (machine == 0 || (!call.name && call.use == kAsks)) return false;
        if (!call.name && call.use == kWrites && onWrite) onWrite(call.Path());
        return IsAway(call) || HasGivenUp(call.file) || IsLocked(call);
    }
    bool IsAway(const FileCall& call) const {
        const bool holds =
            awayError == EHOSTDOWN || (awayError == EROFS ? call.use == kWrites : call.name != nullptr);
        if (machine != awayMachine || !holds || call.Path().find("/realtime/") == std::string::npos)
            return false;
        errno = awayError;
        return true;
    }
    bool HasGivenUp(int file) {
        const std::scoped_lock hold(lock_);
        const auto found = handles_.find(file);
        if (found == handles_.end() || !found->second.fails) return false;
        errno = EIO;
        return true;
    }
    bool IsLocked(const FileCall& call) const {
        struct flock range {};
        range.l_type = call.use == kWrites ? F_WRLCK : F_RDLCK;
        range.l_start = call.at;
        range.l_len = static_cast<off_t>(call.size);
        if (!bindsLocks || call.size == 0 || syscall(SYS_fcntl, call.file, F_OFD_GETLK, &range) != 0 ||
            range.l_type == F_UNLCK)
            return false;
        errno = EACCES;
        return true;
    }

    int Lock(int file, int command, struct flock* range) override {
        if (machine == 0) return TestDisk::Lock(file, command, range);
        if (IsAway({kAsks, nullptr, file}) || HasGivenUp(file)) return -1;
        const std::scoped_lock hold(lock_);
        Handle& handle = handles_[file];
        if (bindsLocks && range->l_type != F_UNLCK && handle.offsets.contains(range->l_start)) {
            GiveUp(file, handle);
            errno = EACCES;
            // To ask is to lock it for a moment.
            return command == F_OFD_GETLK ? 0 : -1;
        }
        const int result = TestDisk::Lock(file, command, range);
        struct stat status;
        if (command != F_OFD_SETLK || result != 0 || fstat(file, &status) != 0) return result;
        handle.owner = machine;
        handle.inode = status.st_ino;
        if (range->l_type == F_UNLCK)
            handle.offsets.erase(range->l_start);
        else
            handle.offsets.insert(range->l_start);
        return result;
    }
    bool Close(int file) override {
        struct stat status;
        const bool writes = (fcntl(file, F_GETFL) & O_ACCMODE) == O_RDWR;
        const bool losesOthers = machine != 0 && bindsLocks && writes && fstat(file, &status) == 0;
        const std::scoped_lock hold(lock_);
        handles_.erase(file);
        if (!losesOthers) return true;
        for (auto& [other, handle] : handles_)
            if (handle.owner == machine && handle.inode == status.st_ino) GiveUp(other, handle);
        return true;
    }
    static void GiveUp(int file, Handle& handle) {
        struct flock all {};
        all.l_type = F_UNLCK;
        syscall(SYS_fcntl, file, F_OFD_SETLK, &all);
        handle.offsets.clear();
    }

    std::mutex lock_;
    std::map<int, Handle> handles_;
};

}  // namespace platform
