// The terminal's login at the data service, which decides about Level-2 data.
#pragma once

#include "terminal/core/terminal.h"

namespace terminal {

// Logs in as the user, or with /TURBO alone as the anonymous account. A link that is of no use is closed
// again. When the service is away or full, FollowDataService goes on.
void ConnectDataService(Session& session, const std::optional<platform::IpxAddress>& gateway);
// Once a pass: keeps the terminal logged in, takes the rights that come later, and notes whether Level-2 data
// is to be had. When that changes, the page shows its security anew.
void FollowDataService(Terminal& terminal);
// Asks for ten seconds at most, when there are rights and the command line hasn't said.
void ChooseDisplayFormat(Terminal& terminal);

}  // namespace terminal
