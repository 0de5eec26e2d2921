// The made news of a day: the exchanges' announcements as their software drops them, and what information
// services and the office would bring. All is written into the working folder's data root. Those of
// Shenzhen's companies come from its gateway. Failures are thrown.
#pragma once

#include <string>
#include <vector>

#include "common/datatree/markets.h"

namespace sample {

struct News {
    std::string title;
    // HHMMSS.
    int time;
    std::string text;
};
// An index under this name, with the texts beside it.
void WriteNewsIndex(const std::string& name, const char* extension, int date, const std::vector<News>& news,
                    int market = common::kShanghai);

// The services' folders, and what leads there from the menus.
void WriteNewsMenus();
// Both are for a date as YYYYMMDD. The announcements come early in its morning.
void WriteNews(int date);
void DropAnnouncements(int date);

}  // namespace sample
