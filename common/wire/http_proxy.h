// The one export of the library "Dornavel", by which a client reaches its server through an HTTP proxy.
#pragma once

namespace common {

constexpr const char* kHttpInitName = "http_Init";

// A blocking socket that is connected to the target through the proxy and is the caller's; -1 after a
// failure. The proxy's address is dotted. The version is 1.
using HttpInit = int (*)(const char* targetHost, int targetPort, const char* proxyAddress, int proxyPort,
                         int version);

}  // namespace common
