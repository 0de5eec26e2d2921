// "SYSCFG\CFG\SITE.INI": the keys and accounts of an office, as "name = value" lines in sections. Case
// doesn't count in names; a line that begins with ";" is a comment.
//
//   [SITE]         ProductTitle, BroadcastKey (16 hexadecimal digits)
//   [ACCOUNTS]     AnonymousAccount, NodePassword
//   [USERS]        SiteKey (16 hexadecimal digits), SiteNumber
//   [MAINTENANCE]  Weekdays (seven numbers between commas, from Sunday on), Constant
#pragma once

#include <optional>
#include <string>

#include "common/calendar.h"
#include "common/datatree/terminal_files.h"
#include "common/wire/lan_scrambler.h"

namespace terminal {

struct SiteSettings {
    struct Maintenance {
        // From Sunday on.
        std::array<uint16_t, 7> weekdays{};
        uint16_t constant = 0;
    };

    // Whether the code of /P= is that day's. Never without the constants.
    bool IsMaintenanceCode(uint16_t code, const common::CalendarTime& day) const;

    // Above the top menu.
    std::string productTitle = "Z e l v o r i n 网 络 版";
    common::ScrambleKey broadcastKey{};
    std::string anonymousAccount = "trilk";
    std::string nodePassword;
    // Together they scramble the user list.
    common::UserKey siteKey{};
    uint32_t siteNumber = 0;
    std::optional<Maintenance> maintenance;
};

// What the file lacks has its default. So has what can't be read; that is reported, without the value.
SiteSettings ReadSiteSettings();

}  // namespace terminal
