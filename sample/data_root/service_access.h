// How the terminal of a played root, which is the working folder, gets Level-2 data from the root's own
// transcoder. Failures are thrown.
#pragma once

namespace sample {

constexpr char kNetNode[] = "sample";

// Gives the transcoder ports of its own, the terminal their address and the right to Shenzhen's data. What a
// user has made of that later stays.
void ConnectTerminal();
// Lists it beside the users of a market's data that are there.
void AllowTerminal(int market);

}  // namespace sample
