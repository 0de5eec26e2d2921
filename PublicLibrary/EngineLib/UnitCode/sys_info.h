// The figures of the machine that a driver may show its operator, for callers outside; the drivers here show
// none. Any thread may ask; a figure that the system does not tell is 0.
#pragma once

#include <cstdint>

#include "PublicLibrary/EngineLib/UnitCode/dll.h"
#include "platform/system_info.h"

namespace engine {

class MSysInfo {
public:
    // The folder of the module's file, ending in a separator, and its name; null is the program. Empty for
    // what is no module.
    static MString GetModulePath(ModuleHandle module);
    static MString GetModuleName(ModuleHandle module);

    // These four are read once. The speed is in MHz, memory in MB.
    static int32_t GetCpuCount();
    static int32_t GetCpuSpeed();
    static int32_t GetTotalMemory();
    static MString GetOsText();

    // Percent busy since the call before; at the first call, since the machine started.
    static int32_t GetCpuLoad();
    // Percent in use.
    static uint8_t GetMemoryLoad();
    static int32_t GetFreeMemory();

    // Of all processes. 1, or -2 when they can't be listed.
    static int32_t GetProcessStats(int32_t& count, uint64_t& readKb, uint64_t& writeKb);
    // Of this process; gives their sum.
    static uint64_t GetOwnIo(uint64_t& readKb, uint64_t& writeKb);
    // In bytes, as far as 32 bits reach.
    static uint32_t GetOwnMemory();

    // Both give 1, or -1 when the system does not tell. The first only finds that out.
    static int32_t BindNetStatistics();
    static int32_t QueryNetStatistics(int32_t& tcpConnections, uint64_t& bytesSent, uint64_t& bytesReceived);
    // Counted from 1, and above 6 as 6; zeros when there is no such adapter. The first list that is not empty
    // stays.
    static platform::AdapterAddress GetAdapterAddress(int32_t index);

    // How much each counter has grown, and its rounded share of the whole growth, which is given (1 for
    // none). The current values become the previous ones.
    static int32_t ComputeShares(int32_t count, int32_t permille[], const int32_t current[],
                                 int32_t previous[], int32_t deltas[]);
    // Behind the first word and the white space before it.
    static const char* SkipWord(const char* text);
};

}  // namespace engine
