// What the system tells about itself, the machine and its processes. Every query reads anew and may come from
// any thread; a figure that can't be read is 0.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/errors.h"

namespace platform {

// "Linux", 6, 1, 0 and "18-amd64" for the release 6.1.0-18-amd64.
struct SystemVersion {
    std::string name;
    int major = 0;
    int minor = 0;
    int build = 0;
    std::string addition;

    // "Linux 6.1 B0 18-amd64".
    std::string Text() const;
};

// Of all processors since the machine started, in the system's ticks.
struct ProcessorTimes {
    int64_t idle = 0;
    int64_t total = 0;

    // Rounded; 0 when no time has passed.
    int BusyPercentSince(const ProcessorTimes& before) const;
};

// Through files, sockets and pipes alike.
struct TransferredBytes {
    uint64_t read = 0;
    uint64_t written = 0;
};

struct ProcessTotals {
    int count = 0;
    // Without the processes that this one may not look into.
    TransferredBytes bytes;
};

struct NetworkTotals {
    int tcpConnections = 0;
    // Without the loopback.
    TransferredBytes bytes;
};

using AdapterAddress = std::array<uint8_t, 6>;

class SystemInfo {
public:
    // The folder that holds proc and sys, ending in a separator; another one only in tests.
    explicit SystemInfo(std::string root = "/") : root_(std::move(root)) {}

    Result GetVersion(SystemVersion& version) const;

    int ProcessorCount() const;
    int ProcessorMegahertz() const;
    ProcessorTimes GetProcessorTimes() const;

    uint64_t TotalMemoryBytes() const;
    // With the caches that the system would give up.
    uint64_t AvailableMemoryBytes() const;
    // What this process has for itself, in memory or swapped out.
    uint64_t OwnMemoryBytes() const;

    TransferredBytes OwnTransfers() const { return TransfersOf("self"); }
    std::optional<ProcessTotals> GetProcessTotals() const;

    std::optional<NetworkTotals> GetNetworkTotals() const;
    // Addresses of real devices first, as virtual adapters often get a new one at each start; then in the
    // order of the adapters' names. None is all zeros or all ones.
    std::vector<AdapterAddress> AdapterAddresses() const;

private:
    // Empty when it can't be read.
    std::string Read(const std::string& file) const;
    // Sorted.
    std::vector<std::string> List(const std::string& folder) const;
    TransferredBytes TransfersOf(const std::string& process) const;

    std::string root_;
};

}  // namespace platform
