// The login by name and password.
#pragma once

#include <string>

namespace terminal {

struct Terminal;

enum class LoginResult {
    kLoggedIn,
    // The office has no folder for users.
    kNoUsers,
    kEscaped,
    // The user list, or the record of the user who tried.
    kUnreadable,
};

// Asks until it has a result; a preset name stands for the first one typed. The session's user is set when
// somebody has logged in, and not touched before.
LoginResult RunLoginScreen(Terminal& terminal, std::string presetName);

}  // namespace terminal
