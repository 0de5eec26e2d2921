// The switches of L2MDX, in any letter case: /IALL, /ISHA, /ISZN and /IHK force the full initialisation of
// all markets or of one, /TEST sets the test mode. A switch reaches from a slash to the next blank or the end
// of its argument; all else is passed over.
#pragma once

#include <span>

#include "transcoder/app/engine/start_options.h"

namespace transcoder {

// The arguments without the program's own path, whose slashes are no switches.
StartOptions ParseCommandLine(std::span<const char* const> arguments);

}  // namespace transcoder
