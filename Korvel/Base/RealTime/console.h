// The driver's maintenance console: its host passes the words of a command, and the answer comes through the
// host's console functions. Commands change nothing but for one that loads the market anew.
#pragma once

#include <mutex>

#include "Korvel/Base/RealTime/process.h"
#include "PublicLibrary/DriverData/console.h"

namespace relay {

using driverdata::ConsoleAnswer;

class CCommandConsole final : public common::DriverConsole {
public:
    CCommandConsole(const DriverKind& kind, const driverdata::DriverHost& host, CDataCenter& center,
                    CProcess& process)
        : kind_(kind), host_(host), center_(center), process_(process) {}

    void SetConfig(const CBaseConfig& config);

    // -1 for a command that there isn't, and for one without its answer.
    int32_t Execute(int32_t command, const char* const* words, int32_t count) override;

private:
    using Words = driverdata::ConsoleWords;
    // The arguments are those behind the command.
    using Handler = int32_t (CCommandConsole::*)(ConsoleAnswer& answer, const Words& arguments);
    struct Command {
        // Null for a command of one word.
        const char* group;
        const char* name;
        Handler run;
        const char* help;
    };
    static const Command kCommands[];

    int32_t ShowVersion(ConsoleAnswer& answer, const Words& arguments);
    int32_t ShowHelp(ConsoleAnswer& answer, const Words& arguments);
    int32_t Reinstance(ConsoleAnswer& answer, const Words& arguments);
    int32_t ShowPlace(ConsoleAnswer& answer, const Words& arguments);
    int32_t ListCommands(ConsoleAnswer& answer, const Words& arguments);
    int32_t ShowConfig(ConsoleAnswer& answer, const Words& arguments);
    int32_t ShowLoadTime(ConsoleAnswer& answer, const Words& arguments);
    int32_t ShowState(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintMarketInfo(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintMarketTypes(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintNameTable(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintData(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintThreads(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintMemory(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintPushCount(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintSubBuildNumber(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintHoliday(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintFinance(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintRepo(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintCdr(ConsoleAnswer& answer, const Words& arguments);
    int32_t PrintPeriods(ConsoleAnswer& answer, const Words& arguments);

    std::string TypeName(uint8_t type, const char* unknown) const;
    int32_t PrintIndex(ConsoleAnswer& answer, std::string_view code) const;

    const DriverKind& kind_;
    const driverdata::DriverHost& host_;
    CDataCenter& center_;
    CProcess& process_;
    std::mutex mutex_;
    CBaseConfig config_;
};

}  // namespace relay
