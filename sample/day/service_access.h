// How the terminal of a played root, which is the working folder, gets Shenzhen's Level-2 data from the
// root's own transcoder. Failures are thrown.
#pragma once

namespace sample {

constexpr char kNetNode[] = "sample";

// Gives the transcoder ports of its own and a user, and the terminal their address. What a user has made
// of that later stays.
void ConnectTerminal();

}  // namespace sample
