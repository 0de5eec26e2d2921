// "mdxinfo.dat", by which the terminals learn the trading date and the port of the broadcast. They wait while
// it is missing. For any thread.
#pragma once

#include <cstdint>
#include <mutex>

#include "transcoder/market/source/host.h"

namespace transcoder {

// From ".\cfg\RUKOPRA.CFG", else the default.
uint16_t GetBroadcastPort();

class MdxInfoFile {
public:
    // The port is that on which this run broadcasts.
    MdxInfoFile(const MarketHost& host, uint16_t port) : host_(host), port_(port) {}

    // Both try for two seconds, and log a failure.
    void Delete();
    // Whole or not at all. Before the first opening its date is that of Shanghai's files, else today's.
    void Write();

private:
    const MarketHost& host_;
    const uint16_t port_;
    std::mutex lock_;
};

}  // namespace transcoder
