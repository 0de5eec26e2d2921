// "SYSCFG\CFG\SITE.INI": the keys and accounts of an office.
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
    std::string productTitle;
    common::ScrambleKey broadcastKey{};
    std::string anonymousAccount = "trilk";
    std::string nodePassword;
    // Together they scramble the user list.
    common::UserKey siteKey{};
    uint32_t siteNumber = 0;
    std::optional<Maintenance> maintenance;
};

// What the file lacks has its default.
SiteSettings ReadSiteSettings();

}  // namespace terminal
