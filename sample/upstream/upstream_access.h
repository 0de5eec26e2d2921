// How the upstream clients of a played root, which is the working folder, find the upstream server and log in
// there: with the relay server's login, beside which it runs. Failures are thrown.
#pragma once

#include <cstdint>

namespace sample {

// A server listens on one for requests, and on the other for those who want pushes.
struct UpstreamPorts {
    uint16_t requests = 0;
    uint16_t pushes = 0;
};

// For the server, in its folder.
void TellUpstreamPorts(UpstreamPorts ports);

// Gives Shanghai's two clients the server, which has told its ports. A root that knows none yet gets them
// switched on, and its terminal the right to their Level-2 data; from then on its user may do without them.
void ConnectUpstreamClients();

}  // namespace sample
