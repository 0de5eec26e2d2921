// Shanghai's and Shenzhen's trading side by side: their main indexes, and what was traded in each kind of
// security. Below them the index that both share.
#pragma once

#include "terminal/quotes/panel_command.h"

namespace terminal {

struct Terminal;

// On the whole work area, under the page's title. A column follows its market's first index.
void DrawExchangeStatisticsPage(Terminal& terminal, const PanelCommand& command);

}  // namespace terminal
