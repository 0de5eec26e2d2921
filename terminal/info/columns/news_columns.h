// Where the news of every column lie: the exchanges' announcements, the day's news, and what the menus of the
// information services name.
#pragma once

#include "terminal/core/terminal.h"
#include "terminal/info/viewer/title_list.h"

namespace terminal {

struct NewsColumn {
    std::string title;
    TitleSource titles;
    // Shown whole while there is no index.
    std::string textPath = {};
    // Null for a column without earlier days.
    const BackupDates* days = nullptr;
};

// The column that the window's code stands for. 0 is today, 1 the newest of the column's days.
NewsColumn FindNewsColumn(const Terminal& terminal, int daysBack);

// The announcements of today, and the shorter notes. Hong Kong has none of these.
std::string AnnouncementIndex(int market);
std::string NotesIndex(int market);

}  // namespace terminal
