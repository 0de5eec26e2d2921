// What the transcoder tells terminals in "MDXINFO.DAT". The file is missing while it initialises its markets.
#pragma once

#include <cstdint>
#include <optional>

namespace terminal {

struct SystemInfo {
    // The trading date, YYYYMMDD.
    int32_t date;
    // From 4000h to 7FFFh.
    uint16_t broadcastPort;
};

// Nothing while the file is missing or not yet written as far as the port.
std::optional<SystemInfo> ReadMdxInfo();

}  // namespace terminal
