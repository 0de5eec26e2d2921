// The settings of the source driver, read from the file beside its library at each start. Nothing changes
// them while the driver works, and any thread may read them.
#pragma once

#include <cstdint>
#include <string>

#include "PublicLibrary/DriverData/driver_host.h"

namespace v5 {

// The source of most lines that the driver logs.
inline constexpr char kDriverName[] = "sendarix";
// Version 2.02, build 10.
constexpr uint32_t kDriverVersion = 0x00CA000A;
constexpr uint32_t kSubBuildNumber = 18;

// HHMM. Both ends belong to the announcement window, neither to the session.
struct DayWindow {
    uint16_t start;
    uint16_t end;
};

// Places in the market's list of categories, for a kind file that doesn't name them.
struct CategoryNumbers {
    int index = 0;
    int bond = 4;
    int other = 15;
    int delisted = 16;
    int warrant = 255;
    int repo = 6;
};

// The values here are those of keys that the file lacks.
struct MOptionIO {
    // Logs the protocol. Without a file every setting has its default. Most paths that aren't absolute begin
    // at the file's folder.
    static MOptionIO Read(const std::string& settingsPath, const driverdata::DriverHost& host);

    DayWindow GetSession() const { return {startTime, endTime}; }
    DayWindow GetAnnouncementWindow() const;
    // By the clock.
    bool IsInSession() const;
    bool IsInAnnouncementWindow() const;
    std::string GetBinaryDataFileName() const;
    // With the date YYYYMMDD and the time of day in the place of its marks.
    std::string GetXmlLoadFolder(uint32_t marketDate) const;

    std::string address = "127.0.0.1";
    uint16_t pushPort = 9119;
    uint16_t startTime = 845;
    uint16_t endTime = 1630;
    uint16_t announcementStart = 845;
    bool isStep = false;
    std::string templateFile = "fast_template.xml";
    // Plays a recording in place of the gateway's stream.
    bool openBroadcast = false;
    std::string broadcastFile;

    std::string sender;
    std::string target;
    int heartbeatSeconds = 10;
    std::string password;
    std::string version;

    std::string holidayFile = "./holiday.ini";
    // No day is a holiday.
    bool testFlag = false;
    bool savesReceived = true;
    // These two end in a separator.
    std::string xmlFolder;
    std::string receivedFolder = "./";
    // Empty without B-to-H shares.
    std::string bToHQuoteFile;
    std::string bToHInfoFile;
    std::string nameConfigFile = "./ConfigNameEx.ini";
    std::string indexNameFile = "./indexname.ini";
    std::string delistedFile = "./TSZT.INI";

    std::string kindFile = "./Tqrukkind.ini";
    CategoryNumbers categories;

    // Funds of a par value of 100 yuan tell their net value for one share.
    bool GZETFZRJZ = true;
    bool PriceUpLimit = true;
    bool announces = false;
    std::string announcementFolder;
    bool announcesTwice = false;
    std::string secondAnnouncementFolder;
    std::string realtimeFolder = "..";
    bool pushClose = true;
};

}  // namespace v5
