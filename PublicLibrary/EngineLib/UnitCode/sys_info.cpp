/*
 * Answers questions about the machine and the process by asking platform::SystemInfo and
 * converting its figures to the units and result codes of the interface. Processor count, speed,
 * total memory and system text are read together at the first request for one of them and then
 * kept. The processor load and the adapter list keep state between calls, each behind its own
 * mutex; the other figures are read afresh.
 */
#include "PublicLibrary/EngineLib/UnitCode/sys_info.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <utility>

namespace engine {

using platform::SystemInfo;

namespace {

constexpr uint64_t kKilobyte = 1024;
constexpr uint64_t kMegabyte = kKilobyte * kKilobyte;
constexpr int32_t kLastAdapter = 6;
constexpr int32_t kNoNetStatistics = -1;
constexpr int32_t kNoProcessList = -2;

std::string FileOf(ModuleHandle module) {
    return module ? platform::ModuleFile(module) : platform::ProgramFile();
}

MString ReadOsText() {
    platform::SystemVersion version;
    const Result result = SystemInfo().GetVersion(version);
    if (!Failed(result)) return version.Text();
    // The mask clears the sign bit, so that %d prints the failure code as a positive number.
    return MString::FormatString("获取操作系统信息发生错误[ERR：%d]", result & INT32_MAX);
}

struct Machine {
    int32_t cpuCount = SystemInfo().ProcessorCount();
    int32_t megahertz = SystemInfo().ProcessorMegahertz();
    uint64_t memoryBytes = SystemInfo().TotalMemoryBytes();
    MString osText = ReadOsText();
};

const Machine& ThisMachine() {
    // The language runs this initialisation once, even when several threads arrive together. A
    // failure text for the system version is therefore kept too.
    static const Machine machine;
    return machine;
}

}  // namespace

MString MSysInfo::GetModulePath(ModuleHandle module) { return platform::FolderPart(FileOf(module)); }

MString MSysInfo::GetModuleName(ModuleHandle module) { return platform::FileNamePart(FileOf(module)); }

int32_t MSysInfo::GetCpuCount() { return ThisMachine().cpuCount; }

int32_t MSysInfo::GetCpuSpeed() { return ThisMachine().megahertz; }

int32_t MSysInfo::GetTotalMemory() { return static_cast<int32_t>(ThisMachine().memoryBytes / kMegabyte); }

MString MSysInfo::GetOsText() { return ThisMachine().osText; }

int32_t MSysInfo::GetCpuLoad() {
    static std::mutex mutex;
    static platform::ProcessorTimes before;
    // The lock spans both the reading and the exchange, so samples are compared in the order they
    // were taken. All callers share one earlier sample: a second caller shortens the period that
    // the first one measures.
    const std::lock_guard lock(mutex);
    const platform::ProcessorTimes now = SystemInfo().GetProcessorTimes();
    return now.BusyPercentSince(std::exchange(before, now));
}

uint8_t MSysInfo::GetMemoryLoad() {
    const uint64_t total = SystemInfo().TotalMemoryBytes();
    const uint64_t available = SystemInfo().AvailableMemoryBytes();
    // The comparison keeps the subtraction from wrapping and, as nothing is below 0, also avoids a
    // division by a total of 0. With 8000 in all and 2000 available the result is 6000 * 100 /
    // 8000 = 75.
    return available < total ? static_cast<uint8_t>((total - available) * 100 / total) : 0;
}

int32_t MSysInfo::GetFreeMemory() {
    return static_cast<int32_t>(SystemInfo().AvailableMemoryBytes() / kMegabyte);
}

int32_t MSysInfo::GetProcessStats(int32_t& count, uint64_t& readKb, uint64_t& writeKb) {
    const auto totals = SystemInfo().GetProcessTotals();
    // The caller's variables keep their values on this path.
    if (!totals) return kNoProcessList;
    count = totals->count;
    readKb = totals->bytes.read / kKilobyte;
    writeKb = totals->bytes.written / kKilobyte;
    return kSuccess;
}

uint64_t MSysInfo::GetOwnIo(uint64_t& readKb, uint64_t& writeKb) {
    const platform::TransferredBytes bytes = SystemInfo().OwnTransfers();
    readKb = bytes.read / kKilobyte;
    writeKb = bytes.written / kKilobyte;
    // Adds the rounded figures: 1536 bytes each way give 1 + 1 = 2, not 3.
    return readKb + writeKb;
}

uint32_t MSysInfo::GetOwnMemory() {
    return static_cast<uint32_t>(std::min<uint64_t>(SystemInfo().OwnMemoryBytes(), UINT32_MAX));
}

int32_t MSysInfo::BindNetStatistics() {
    return SystemInfo().GetNetworkTotals() ? kSuccess : kNoNetStatistics;
}

int32_t MSysInfo::QueryNetStatistics(int32_t& tcpConnections, uint64_t& bytesSent, uint64_t& bytesReceived) {
    const auto totals = SystemInfo().GetNetworkTotals();
    if (!totals) return kNoNetStatistics;
    tcpConnections = totals->tcpConnections;
    // Unlike the process figures, these stay in bytes.
    bytesSent = totals->bytes.written;
    bytesReceived = totals->bytes.read;
    return kSuccess;
}

platform::AdapterAddress MSysInfo::GetAdapterAddress(int32_t index) {
    static std::mutex mutex;
    static std::vector<platform::AdapterAddress> addresses;
    const std::lock_guard lock(mutex);
    // An empty list is not kept as an answer, so the next call asks the system again.
    if (addresses.empty()) addresses = SystemInfo().AdapterAddresses();
    index = std::min(index, kLastAdapter);
    // The cut to 6 comes before this check: with three adapters, index 99 becomes 6 and gives
    // zeros, not the third adapter.
    return index >= 1 && index <= std::ssize(addresses) ? addresses[index - 1] : platform::AdapterAddress{};
}

int32_t MSysInfo::ComputeShares(int32_t count, int32_t permille[], const int32_t current[],
                                int32_t previous[], int32_t deltas[]) {
    // The sum has 64 bits because several large growths together can exceed 32. A step from
    // INT32_MAX to INT32_MIN differs by -4294967295, which the cast to 32 bits turns into 1.
    int64_t total = 0;
    for (int32_t i = 0; i < count; ++i) {
        // Right also across a counter's wrap.
        deltas[i] = static_cast<int32_t>(int64_t{current[i]} - previous[i]);
        previous[i] = current[i];
        total += deltas[i];
    }
    // Avoids a division by zero; without growth every share is then 0 / 1 = 0. Otherwise adding
    // half the total rounds: growths of 2 and 1 give (1 + 2000) / 3 = 667 and (1 + 1000) / 3 =
    // 333. Three equal growths of 1 give 333 each, so the shares need not add up to 1000.
    if (total == 0) total = 1;
    for (int32_t i = 0; i < count; ++i)
        permille[i] = static_cast<int32_t>((total / 2 + int64_t{deltas[i]} * 1000) / total);
    return static_cast<int32_t>(std::min<int64_t>(total, INT32_MAX));
}

const char* MSysInfo::SkipWord(const char* text) {
    constexpr char kWhiteSpace[] = " \t\n\v\f\r";
    text += std::strspn(text, kWhiteSpace);
    // Without a word this is the terminating null, so repeated calls stop at the end of the text.
    return text + std::strcspn(text, kWhiteSpace);
}

}  // namespace engine
