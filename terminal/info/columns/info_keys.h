// What the pages of news, trades and texts share: their keys and the look of their heads.
#pragma once

#include <string_view>

#include "terminal/core/screen_context.h"
#include "terminal/info/viewer/info_view.h"

namespace terminal {

struct Terminal;

// What the key asks of a list or an article. "-" has the pages turned, and among the columns of announcements
// "/" and "*" lead to the one before and the next.
InfoViewEvent HandleInfoKeys(Terminal& terminal, Key key, std::string_view typed);

constexpr int kInfoHint = 6;

// With the hint. A title that is too wide has the smaller font.
void DrawInfoHead(Terminal& terminal, std::string_view title);

}  // namespace terminal
