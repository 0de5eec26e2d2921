// The folder in which a host runs the source driver: with the library, its settings, and the tables that the
// exchange's files lack. Folders end in a separator. Failures are thrown.
#pragma once

#include "common/datatree/kind_file.h"
#include "sample/gateway/gateway.h"

namespace sample {

// From the driver's settings. The password is made up for each folder.
GatewayAccess MakeGatewayAccess(const std::string& folder);

struct SourceFeed {
    uint16_t port;
    GatewayAccess access;
    // As the driver's settings name it: absolute, or from its own folder on.
    std::string parameterFolder;
};

// Settings that are none of these stay as they are.
void ConnectSource(const std::string& folder, const SourceFeed& feed, const common::KindFile& kinds);

}  // namespace sample
