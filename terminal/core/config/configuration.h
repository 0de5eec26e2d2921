// What an installation's settings texts say about menus, keys and the bottom line. Read once at the start.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/ipx.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

struct BottomIndex {
    std::string label;
    StockRef index;
};

struct OverviewMenu {
    struct Item {
        // The picture of its index, or the main overview of its market.
        static constexpr char kIndexPicture = '1';
        static constexpr char kMainOverview = '2';
        // Further kinds of pictures lie between. Then the market's indexes from its own on, side by side,
        // those of the user, and the statistics of both exchanges.
        static constexpr char kMarketStrip = '6';
        static constexpr char kDisplayList = '7';
        static constexpr char kStatistics = '8';

        std::string name;
        char kind = 0;
        int market = 0;
        std::string code;
    };

    std::string title;
    std::vector<Item> items;
};

// Each has as many as its menu can hold; those that the file lacks are empty.
struct MenuCaptions {
    std::vector<std::string> indicators = std::vector<std::string>(42);
    std::vector<std::string> rankings = std::vector<std::string>(24);
    std::vector<std::string> announcements = std::vector<std::string>(12);
    std::vector<std::string> tools = std::vector<std::string>(14);
    std::vector<std::string> screening = std::vector<std::string>(6);
};

struct HotKey {
    std::string key;
    std::string command;
    int group = 0;
};

// What a status character in front of a name means.
struct NamePrefix {
    // From 1 to 4.
    int position = 0;
    char character = 0;
    std::string text;
};

struct Configuration {
    // In pairs; never empty once loaded.
    std::vector<BottomIndex> bottomIndexes;
    // At most 6.
    std::vector<OverviewMenu> overviewMenus;
    MenuCaptions captions;
    std::vector<HotKey> hotKeys;
    std::vector<HotKey> dotKeys;
    std::vector<NamePrefix> prefixes;
};

// All of it, once the markets are loaded. Nothing without an overview menu or the menu captions.
std::optional<Configuration> LoadConfiguration(const QuoteTables& tables);

// The address of the data service. Nothing without the file or a socket in it. When a value can't be read the
// console is told its key, and the address is empty: nobody answers there.
std::optional<platform::IpxAddress> ReadGatewayAddress();

}  // namespace terminal
