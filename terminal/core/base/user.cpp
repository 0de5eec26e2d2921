#include "terminal/core/base/user.h"

#include <algorithm>

#include "common/text.h"

namespace terminal {

bool IsUserName(std::string_view name) {
    if (name.empty() || name.size() > kUserNameLength || name == "." || name == "..") return false;
    if (std::ranges::any_of(name, [](char byte) { return byte < ' '; })) return false;
    // Half a character at its end would swallow the separator behind it.
    return common::FindAnyOf(std::string(name) + '\\', "\\/") == name.size();
}

}  // namespace terminal
