// For tests: a share of whose files the system remembers what it was told, and asks the server only when it
// must, as on NFS. Nobody replaces a file that is open here, as on Samba: it is deleted for that, and its
// name stays taken until it is closed. Who appends looks for the file's end first, as on Samba without
// leases.
#pragma once

#include <sched.h>

#include <filesystem>
#include <map>
#include <set>

#include "platform/test_disk.h"

namespace platform {

class TestShare : public TestDisk {
public:
    // The number of the question about an open file, or read of one, that fails; from 1 on.
    int failingQuestion = 0;
    // So many fail from there on.
    int failures = 1;
    // The number of a written file, from 1 on: the share is full when it is closed, and what it has gained
    // since its first write is lost. Its next write is told so too.
    int failingClose = 0;

private:
    bool Fails(const FileCall& call) override {
        if (call.name) return false;
        if (call.use == kWrites) {
            FindEnd(call.file);
            if (failingClose > 0) lengths_.try_emplace(call.file, LengthOf(call.file));
            if (call.size == 0 || refused_.empty() || refused_.erase(call.Path()) == 0) return false;
            errno = ENOSPC;
            return true;
        }
        if (--failingQuestion > 0 || failingQuestion <= -failures) return false;
        errno = EIO;
        return true;
    }
    bool Close(int file) override {
        const auto written = failingClose > 0 ? lengths_.extract(file) : decltype(lengths_)::node_type();
        if (!written || --failingClose > 0) return true;
        lengths_.clear();
        if (LengthOf(file) > written.mapped()) {
            syscall(SYS_ftruncate, file, written.mapped());
            refused_.insert(FileCall{.use = kWrites, .file = file}.Path());
        }
        errno = ENOSPC;
        return false;
    }
    static off_t LengthOf(int file) {
        struct stat status {};
        return fstat(file, &status) == 0 ? status.st_size : 0;
    }
    static void FindEnd(int file) {
        const int flags = fcntl(file, F_GETFL);
        if (!(flags & O_APPEND) || fcntl(file, F_SETFL, flags & ~O_APPEND) != 0) return;
        lseek(file, 0, SEEK_END);
        sched_yield();
    }

    int Answer(const char* path, int flags, int result, struct statx& status) override {
        if (!(flags & AT_STATX_FORCE_SYNC) && known_.contains(path)) {
            status = known_[path];
            return 0;
        }
        // A name that is still taken.
        if (const int file = result == 0 ? -1 : FindHandle(path); file >= 0)
            result = syscall(SYS_statx, file, "", AT_EMPTY_PATH, STATX_BASIC_STATS, &status);
        if (result == 0) known_[path] = status;
        return result;
    }
    bool RefusesToReplace(const char* path) override {
        if (FindHandle(path) < 0) return false;
        unlink(path);
        errno = EACCES;
        return true;
    }
    // Of a file that is open here, perhaps deleted; -1 when there is none.
    static int FindHandle(const char* path) {
        const std::string wanted = std::filesystem::absolute(path).lexically_normal();
        std::error_code error;
        for (const auto& handle : std::filesystem::directory_iterator("/proc/self/fd")) {
            const std::string found = std::filesystem::read_symlink(handle, error);
            if (found == wanted || found == wanted + " (deleted)") return std::stoi(handle.path().filename());
        }
        return -1;
    }

    std::map<std::string, struct statx> known_;
    // At their first write.
    std::map<int, off_t> lengths_;
    std::set<std::string> refused_;
};

}  // namespace platform
