// The office's list of users, and each user's own record. They hold keys and passwords, so only their owner
// may read those that are written here. Every failure is reported, and a failed write leaves the old file.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "terminal/core/base/site_settings.h"
#include "terminal/core/base/user.h"

namespace terminal {

using UserList = std::vector<common::UserListRecord>;

// A part of a record at its end doesn't count.
std::optional<UserList> ReadUserList(const SiteSettings& site);
bool WriteUserList(UserList list, const SiteSettings& site);

// Into the record of the user, whose folder, name and key are set. False, and the record as it was, when the
// file is missing or short.
bool ReadUserFile(User& user);
// Makes the user's folder when it is missing.
bool WriteUserFile(const User& user);

common::UserRecord NewUserRecord(std::string_view name, std::string_view password);
// False for a record that was read with another key than it was written with, too.
bool HasOwnRecord(const User& user);

// Also makes sure that the record's current entry is one of its table.
void MakeUserDirs(User& user);

// What the user of a login can type into a name or a password.
constexpr bool IsLoginCharacter(char character) {
    return (character >= '0' && character <= '9') || (character >= 'A' && character <= 'Z') ||
           (character >= 'a' && character <= 'z');
}

}  // namespace terminal
