// The user's own files. His folder is as old as his login: while it is missing, it is only away, and so are
// his files. Nothing is made in its place then.
#pragma once

#include <string>
#include <string_view>

#include "terminal/core/base/read_watch.h"
#include "terminal/core/base/user_files_lock.h"

namespace terminal {

// As those of the platform, but kAway without the folder. A folder on the way to a new file is made.
platform::Result ReadOwnFile(const User& user, const std::string& path, std::string& content);
platform::Result ReplaceOwnFile(const UserFilesLock& lock, const User& user, const std::string& path,
                                std::string_view content);

}  // namespace terminal
