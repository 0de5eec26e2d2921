// The settings of a relay driver, in the ini file that lies beside its library and has its name. No server,
// login or key is built in.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"

namespace relay {

struct ServerAddress {
    std::string host;
    uint16_t port = 0;

    std::string Text() const;
};

struct CBaseConfig {
    // Writes the keys that the file lacks, and leaves the rest as it is. A new file can be read by its owner
    // only. What couldn't be written goes to the report hook; a file that can't be read is a failure.
    engine::Result Load(const std::string& path);

    // What a connection needs and isn't there; empty when all is.
    std::string FindMissing() const;
    // For an operator, so without the secrets.
    std::string Describe() const;

    std::vector<ServerAddress> servers;
    std::string user;
    std::string password;
    // Of the login's cipher; empty without a valid one.
    std::string key;
    std::optional<ServerAddress> proxy;
    // All in seconds. 0 is never.
    int pushTimeout = 0;
    int delay = 0;
    int closeInterval = 0;
    // How often the market's tables are asked for after the close.
    int closeCount = 0;
    bool isRecording = false;
};

}  // namespace relay
