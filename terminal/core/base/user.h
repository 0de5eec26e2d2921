// Who works at the terminal.
#pragma once

#include <string>
#include <string_view>

#include "common/datatree/terminal_files.h"

namespace terminal {

enum class LoginMode : uint8_t { kAnonymous, kNetNode, kRegistered, kCard, kUndecided = 255 };

constexpr size_t kUserNameLength = 8;
// Below the data root. Those who logged in have their folders in the first, network nodes in the second.
constexpr char kRegisteredUsersFolder[] = "USER1\\";
constexpr char kNodeUsersFolder[] = "USER2\\";

// Whether it is short enough, and names a folder of its own where the users' folders lie.
bool IsUserName(std::string_view name);

struct User {
    // A guest's files are read, but none is written.
    bool IsGuest() const { return mode == LoginMode::kAnonymous; }

    LoginMode mode = LoginMode::kUndecided;
    // Once it is logged in, a name that can be a folder's.
    std::string name;
    // Where the user's folder lies; empty for a guest.
    std::string folder = kNodeUsersFolder;
    // The login has found or made it. While it is missing, it is only away.
    bool hasFolder = false;
    // Not scrambled.
    common::UserRecord record{};
    common::UserKey key{};
};

}  // namespace terminal
