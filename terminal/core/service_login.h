// The terminal's login at the data service, which decides about Level-2 data.
#pragma once

#include "terminal/core/terminal.h"

namespace terminal {

// Logs in as the user, or with /TURBO alone as the anonymous account. A link that is of no use is closed
// again.
void ConnectDataService(Session& session);
// Asks for ten seconds at most, when there are rights and the command line hasn't said.
void ChooseDisplayFormat(Terminal& terminal);

}  // namespace terminal
