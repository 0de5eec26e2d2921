// What the start of the terminal settles for the whole run.
#pragma once

#include <memory>
#include <optional>

#include "terminal/core/base/data_service.h"
#include "terminal/core/base/own_files.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/site_settings.h"
#include "terminal/core/base/switches.h"

namespace terminal {

struct Session {
    bool HasLevel2(int market) const { return market >= 0 && market < kMarketCount && level2Rights[market]; }
    bool HasAnyLevel2() const { return HasLevel2(kShanghai) || HasLevel2(kShenzhen); }

    // The display format and the run-time limit may be settled later than by the command line.
    Switches switches;
    SiteSettings site;
    User user;
    // Never null. Outlives the run.
    std::shared_ptr<OwnFiles> ownFiles = std::make_shared<OwnFiles>();
    // When the user began, by platform::TickMillis; the run-time limit counts from there. The key loop sets
    // it for a user who has just logged in.
    std::optional<uint64_t> beganMillis;
    // YYYYMMDD: the clock's at the start, and the transcoder's trading date.
    int32_t today = 0;
    int32_t systemDate = 0;
    // The folder of the information service, with a backslash at its end.
    std::string infoRoot = kDefaultInfoRoot;

    // Never null.
    std::unique_ptr<DataService> service = std::make_unique<DataService>();
    // The day's trades come from the service, if it has them, and else from the files.
    bool isTurbo = false;
    std::array<bool, kMarketCount> level2Rights{};
    // The service is asked for Level-2 data; and gives none at present, or doesn't answer.
    bool wantsLevel2 = false;
    bool isLevel2Away = false;
    // On the clock of TickMillis: when it is asked for the rights that are missing.
    uint64_t nextLookForRights = 0;
};

}  // namespace terminal
