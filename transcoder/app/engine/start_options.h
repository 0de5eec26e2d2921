// What the program has found out before it makes its engine.
#pragma once

#include <array>
#include <string>

#include "common/datatree/markets.h"
#include "common/wire/http_proxy.h"

namespace transcoder {

struct StartOptions {
    // The market makes its files afresh, also when it has today's.
    std::array<bool, common::kMarketCount> g_bForceFullInit{};
    // No day is a holiday, and the close at the end time writes no history.
    bool g_bTestMode = false;
    // The words of the command line that are no switches, with blanks between them.
    std::string unknownWords{};
    // For the upstream clients; null when the library lacks it.
    common::HttpInit s_pfnHttpInit = nullptr;
};

}  // namespace transcoder
