// Settles who works at the terminal: a registered user, a visitor with a card, a network node or a guest.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

namespace terminal {

struct Terminal;

// The Login of the terminal's start. It needs the session's switches, site and date. After a failure nobody
// is the user.
bool LogIn(Terminal& terminal);

// The login at a station of this address, which names a network node that has no name of its own.
bool LogInAt(Terminal& terminal, const std::optional<std::array<uint8_t, 6>>& station);

}  // namespace terminal
