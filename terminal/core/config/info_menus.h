// The menus of the information services.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "terminal/core/base/session.h"
#include "terminal/core/tables/quote_tables.h"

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
    // Some of the channel's files couldn't be read when the user chose it.
    bool areIncomplete = false;
};

// Also sets the session's information root. False without the channel or the featured news; what was read
// until then stays.
bool LoadInfoMenus(int channel, Session& session, InfoMenus& menus);

struct InfoChannel {
    int number = 0;
    std::string title;
};

// The channels that are installed, of 10.
std::vector<InfoChannel> ListInfoChannels();

struct StockInfoEntry {
    std::string name;
    // Whole, and never outside the security's folder.
    std::string path;
};

// The provider's columns about one security: at most 11.
std::vector<StockInfoEntry> LoadInfoMenu3(const QuoteTables& tables, StockRef stock);

// What the provider wants shown beside a security's picture, in three vertical columns.
struct InfoStrip {
    int colour = 0;
    std::array<std::string, 3> texts;
};

// The security's own or else its market's. Nothing when that isn't meant for the date, and for Hong Kong.
std::optional<InfoStrip> LoadInfoStrip(const QuoteTables& tables, StockRef stock, int32_t date);

}  // namespace terminal
