#include "terminal/core/base/user_files_lock.h"

#include "platform/threads.h"
#include "terminal/core/base/paths.h"

namespace terminal {

UserFilesLock::UserFilesLock(const User& user) {
    constexpr int kAttempts = 100;
    constexpr int kPauseMillis = 20;
    if (user.IsGuest()) return;
    const std::string path = OwnUserPath(user, "RUKD.LCK");
    const auto open = [&] { return file_.Open(path, platform::Access::kReadWrite); };
    // Another terminal may have just made it.
    if (open() == platform::kNotFound && file_.Create(path) == platform::kExists) open();
    for (int i = 0; i < kAttempts && file_.LockRange(0, 1) == platform::kWouldBlock; ++i)
        platform::SleepReal(kPauseMillis);
}

}  // namespace terminal
