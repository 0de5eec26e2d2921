#include "terminal/core/base/user_files_lock.h"

#include "platform/threads.h"
#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

using LockFile = std::shared_ptr<platform::File>;

struct HeldLock {
    std::string path;
    std::weak_ptr<platform::File> file;
};
// A late write of this terminal may still have it.
thread_local HeldLock held;

platform::Result TakeLock(const std::string& path, LockFile& lock) {
    constexpr int kAttempts = 50;
    constexpr int kPauseMillis = 20;
    lock = MakeDiskFile();
    const auto open = [&] { return lock->Open(path, platform::Access::kReadWrite); };
    // Another terminal may have just made it.
    if (open() == platform::kNotFound && lock->Create(path) == platform::kExists) open();
    for (int i = 0; i < kAttempts; ++i) {
        if (lock->LockRange(0, 1) != platform::kWouldBlock) return platform::kSuccess;
        platform::Event().Wait(kPauseMillis);
    }
    return platform::kWouldBlock;
}

}  // namespace

UserFilesLock::UserFilesLock(const User& user) : path_(OwnUserPath(user, "RUKD.LCK")) {
    if (user.IsGuest()) return;
    if (held.path == path_) file_ = held.file.lock();
    if (file_) return;
    const auto take = [path = path_](LockFile& lock) { return TakeLock(path, lock); };
    result_ = AskDisk(path_, file_, take);
    held = {path_, file_};
}

UserFilesLock::~UserFilesLock() {
    // Waits, so that the next one can have it.
    if (file_.use_count() == 1) CallDisk(path_, [file = std::move(file_)] { return file->Close(); });
}

}  // namespace terminal
