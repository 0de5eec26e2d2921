#include "platform/system_info.h"

#include <net/if_arp.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <sstream>

#include "common/text.h"
#include "platform/files.h"

namespace platform {
namespace {

constexpr uint64_t kKilobyte = 1024;
constexpr char kAdapters[] = "sys/class/net/";

// The system's files tell no length beforehand.
Result ReadToEnd(const std::string& name, std::string& text) {
    File file;
    Result result = file.Open(name, Access::kRead);
    while (result > 0) {
        char block[4096];
        result = file.Read(common::MutableBytesOf(block, sizeof(block)));
        if (result > 0) text.append(block, static_cast<size_t>(result));
    }
    return Failed(result) ? result : kSuccess;
}

uint64_t Number(const std::string& text) { return std::strtoull(text.c_str(), nullptr, 10); }

// What follows the colon in each line of the form "name: ...".
std::vector<std::string> Fields(const std::string& text, std::string_view name) {
    std::vector<std::string> fields;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        const size_t colon = line.find(':');
        if (colon != line.npos && common::TrimRight(line.substr(0, colon)) == name)
            fields.push_back(line.substr(colon + 1));
    }
    return fields;
}

uint64_t FirstNumber(const std::string& text, std::string_view name) {
    const std::vector<std::string> fields = Fields(text, name);
    return fields.empty() ? 0 : Number(fields.front());
}

std::optional<AdapterAddress> ParseAddress(const std::string& text) {
    AdapterAddress bytes;
    char further;
    const int found = std::sscanf(text.c_str(), "%2hhx:%2hhx:%2hhx:%2hhx:%2hhx:%2hhx %c", &bytes[0],
                                  &bytes[1], &bytes[2], &bytes[3], &bytes[4], &bytes[5], &further);
    if (found != std::ssize(bytes)) return std::nullopt;
    if (std::ranges::count(bytes, 0) == found || std::ranges::count(bytes, 0xFF) == found)
        return std::nullopt;
    return bytes;
}

}  // namespace

std::string SystemVersion::Text() const {
    return common::Format("%s %d.%d B%d %s", name.c_str(), major, minor, build, addition.c_str());
}

int ProcessorTimes::BusyPercentSince(const ProcessorTimes& before) const {
    const int64_t passed = total - before.total;
    if (passed <= 0) return 0;
    // The time spent waiting for disks, which counts as idle, can run backwards.
    const int64_t busy = std::clamp<int64_t>(passed - (idle - before.idle), 0, passed);
    return static_cast<int>((busy * 100 + passed / 2) / passed);
}

Result SystemInfo::GetVersion(SystemVersion& version) const {
    std::string release;
    if (const Result result = ReadToEnd(root_ + "proc/sys/kernel/osrelease", release); Failed(result))
        return result;
    version = {};
    version.name = common::Trim(Read("proc/sys/kernel/ostype"));
    std::sscanf(release.c_str(), "%9d.%9d.%9d", &version.major, &version.minor, &version.build);
    version.addition = common::Trim(common::TrimLeft(release, "0123456789."), "-\n");
    return kSuccess;
}

int SystemInfo::ProcessorCount() const {
    return static_cast<int>(Fields(Read("proc/cpuinfo"), "processor").size());
}

int SystemInfo::ProcessorMegahertz() const {
    return static_cast<int>(FirstNumber(Read("proc/cpuinfo"), "cpu MHz"));
}

ProcessorTimes SystemInfo::GetProcessorTimes() const {
    // The columns behind these are counted in the first two already.
    enum Column { kUser, kNice, kSystem, kIdle, kDiskWait, kInterrupts, kSoftInterrupts, kStolen, kColumns };
    std::istringstream line(Read("proc/stat"));
    std::string label;
    line >> label;
    ProcessorTimes times;
    int64_t ticks = 0;
    for (int column = kUser; column < kColumns && line >> ticks; ++column) {
        times.total += ticks;
        if (column == kIdle || column == kDiskWait) times.idle += ticks;
    }
    return times;
}

uint64_t SystemInfo::TotalMemoryBytes() const {
    return FirstNumber(Read("proc/meminfo"), "MemTotal") * kKilobyte;
}

uint64_t SystemInfo::AvailableMemoryBytes() const {
    return FirstNumber(Read("proc/meminfo"), "MemAvailable") * kKilobyte;
}

uint64_t SystemInfo::OwnMemoryBytes() const {
    const std::string status = Read("proc/self/status");
    return (FirstNumber(status, "RssAnon") + FirstNumber(status, "VmSwap")) * kKilobyte;
}

TransferredBytes SystemInfo::TransfersOf(const std::string& process) const {
    const std::string counters = Read("proc/" + process + "/io");
    return {FirstNumber(counters, "rchar"), FirstNumber(counters, "wchar")};
}

std::optional<ProcessTotals> SystemInfo::GetProcessTotals() const {
    ProcessTotals totals;
    for (const std::string& name : List("proc")) {
        if (Number(name) == 0) continue;
        const TransferredBytes bytes = TransfersOf(name);
        ++totals.count;
        totals.bytes.read += bytes.read;
        totals.bytes.written += bytes.written;
    }
    return totals.count > 0 ? std::optional(totals) : std::nullopt;
}

std::optional<NetworkTotals> SystemInfo::GetNetworkTotals() const {
    // A line of names and a line of values.
    const std::vector<std::string> tcp = Fields(Read("proc/net/snmp"), "Tcp");
    const std::vector<std::string> adapters = List(kAdapters);
    if (tcp.size() != 2 || adapters.empty()) return std::nullopt;

    NetworkTotals totals;
    std::istringstream names(tcp[0]), values(tcp[1]);
    for (std::string name, value; names >> name && values >> value;)
        if (name == "CurrEstab") totals.tcpConnections = common::ParseInt(value);
    for (const std::string& name : adapters) {
        const std::string adapter = kAdapters + name;
        if (Number(Read(adapter + "/type")) == ARPHRD_LOOPBACK) continue;
        totals.bytes.read += Number(Read(adapter + "/statistics/rx_bytes"));
        totals.bytes.written += Number(Read(adapter + "/statistics/tx_bytes"));
    }
    return totals;
}

std::vector<AdapterAddress> SystemInfo::AdapterAddresses() const {
    std::vector<std::string> names = List(kAdapters);
    std::ranges::stable_partition(
        names, [this](const std::string& name) { return Exists(root_ + kAdapters + name + "/device"); });
    std::vector<AdapterAddress> addresses;
    for (const std::string& name : names)
        if (const auto address = ParseAddress(Read(kAdapters + name + "/address")))
            addresses.push_back(*address);
    return addresses;
}

std::string SystemInfo::Read(const std::string& file) const {
    std::string text;
    return Failed(ReadToEnd(root_ + file, text)) ? std::string() : text;
}

std::vector<std::string> SystemInfo::List(const std::string& folder) const {
    std::vector<FolderEntry> entries;
    ListFolder(root_ + folder + "/*", entries);
    std::vector<std::string> names;
    for (FolderEntry& entry : entries) names.push_back(std::move(entry.name));
    return names;
}

}  // namespace platform
