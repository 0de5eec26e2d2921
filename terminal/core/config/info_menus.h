// The menus of the information services.
#pragma once

#include <string>
#include <vector>

#include "terminal/core/base/session.h"

namespace terminal {

struct InfoMenu {
    struct Entry {
        std::string caption;
        // Its file or target.
        std::string value;
    };

    std::string title;
    std::vector<Entry> entries = {};
};

struct InfoMenus {
    InfoMenu centre{"Zelvorin信息中心"};
    InfoMenu dataTree{""};
    InfoMenu broker{"券商资讯"};
    InfoMenu featured{"特色资讯"};
    std::string channelTitle = "Tavrin财经频道";
};

// Also sets the session's information root. False without the channel or the featured news; what was read
// until then stays.
bool LoadInfoMenus(int channel, Session& session, InfoMenus& menus);

}  // namespace terminal
