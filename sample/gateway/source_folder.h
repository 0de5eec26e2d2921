// The folder in which a host runs the source driver: with the library, its settings, and the tables that the
// exchange's files lack. Folders end in a separator. Failures are thrown.
#pragma once

#include "common/datatree/kind_file.h"
#include "sample/gateway/gateway.h"

namespace sample {

// From the driver's settings. The password is made up for each folder.
GatewayAccess MakeGatewayAccess(const std::string& folder);

// In a data root: where the parameter files are.
constexpr char kParameterFolder[] = "exchange/parameters/";

struct SourceFeed {
    uint16_t port;
    GatewayAccess access;
    // From the driver's own folder on. The driver works there.
    std::string root;
};

// The driver writes its announcements to the folder "service" of the root. Settings that are none of these
// stay as they are: with "protocol=STEP" in its section VDECONFIG the driver takes the same from a STEP
// session.
void ConnectSource(const std::string& folder, const SourceFeed& feed, const common::KindFile& kinds);

}  // namespace sample
