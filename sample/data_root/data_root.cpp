/*
 * Sets up a folder in which the sample can run, and hands out the dates of its days one after the
 * other. The constructor makes it the process's current folder, on which the relative paths here
 * rely, locks its mark file and adds missing files. Until a first date was given, it also writes
 * settings, companies, news and past. The mark file carries the state between runs: empty, the
 * root may be unfinished; otherwise it holds the last date given. TakeNextDate writes what belongs
 * to the next day and then moves the mark on.
 */
#include "sample/data_root/data_root.h"

#include "common/datatree/operation_file.h"
#include "common/datatree/terminal_files.h"
#include "common/packed_date.h"
#include "common/text.h"
#include "platform/clock.h"
#include "sample/data_root/hk_past.h"
#include "sample/data_root/info_services/company_files.h"
#include "sample/data_root/info_services/hk_pages.h"
#include "sample/data_root/info_services/news_files.h"
#include "sample/data_root/info_services/report_files.h"
#include "sample/data_root/past.h"
#include "sample/data_root/quote_files.h"
#include "sample/data_root/service_access.h"
#include "sample/day/failure.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/tables/stock_lists.h"

namespace sample {
namespace {

using platform::Exists;

constexpr char kDataTree[] = "sysdata";
constexpr char kTerminalDefaults[] = "SYSCFG/CFG/RUKD/RUKDCFG4.DFT";

// The target's folders are found in any letter case.
void CopyMissing(const std::string& from, const std::string& to) {
    // Both paths must end in a slash, as names are appended directly. Files that the target has
    // already are left alone, so a later run only adds what is missing.
    Require(platform::CreateFolders(to), to);
    std::vector<platform::FolderEntry> entries;
    const platform::Result listed = platform::ListFolder(from + "*", entries);
    // An empty folder is told as not found.
    if (listed != platform::kNotFound) Require(listed, from);
    for (const auto& [name, info] : entries) {
        if (info.isFolder)
            CopyMissing(from + name + '/', to + name + '/');
        else if (!Exists(to + name))
            Require(platform::CopyFile(from + name, to + name, true), to + name);
    }
}

bool HoldsAnything() {
    std::vector<platform::FolderEntry> entries;
    // Any other result counts as something, an error too, so that the constructor refuses the
    // folder rather than writes into it.
    return platform::ListFolder("*", entries) != platform::kNotFound;
}

// In a root of an earlier version they had other names, and bonds no file of their own.
void RenameExchangeFiles() {
    constexpr char kOldQuotes[] = "exchange/mktdt03.txt";
    // An empty text stands for a key that the old settings lacked, as read gives the same for a
    // missing one.
    constexpr std::pair<const char*, const char*> kOldPaths[] = {{"MKTDT", "../exchange/mktdt03.txt"},
                                                                 {"MKTDT02", ""},
                                                                 {"REFDATA", ""},
                                                                 {"GZLX", ""},
                                                                 {"SJSXX", "../exchange/sjsxx.dbf"}};
    const std::string path = kTranscoderFolder + std::string("zvdrv.ini");
    transcoder::MIniFile ini, usual;
    Require(ini.Open(path), path);
    Require(usual.Open(SAMPLE_ROOT "/" + path), path);
    const auto read = [](const transcoder::MIniFile& file, const char* key) {
        return std::string(file.ReadString("Path", key, "").GetBuffer());
    };
    // The first key decides: with another path there, the settings are not the old ones and stay
    // as they are.
    if (read(ini, kOldPaths[0].first) != kOldPaths[0].second) return;
    for (const auto& [key, old] : kOldPaths)
        if (read(ini, key) == old) Require(ini.WriteString("Path", key, read(usual, key)), path);
    Require(ini.Close(), path);
    if (Exists(kOldQuotes)) Require(platform::RenameFile(kOldQuotes, kShanghaiQuotes), kOldQuotes);
}

// So that its quotes reach neither an installation's terminals on this machine nor those of another root, and
// Hong Kong's feed no other transcoder.
void ChooseOwnPorts() {
    // The ranges don't touch: 0x4100 to 0x4FFF and 0x5000 to 0x5EFF. The hash of the folder's path
    // picks the same place in both, such as 5 for the ports 0x4105 and 0x5005.
    constexpr int kFirstPort = 0x4100;
    constexpr int kFirstHkPort = 0x5000;
    constexpr int kPorts = 0xF00;
    const int own = static_cast<int>(std::hash<std::string>()(platform::CurrentFolder()) % kPorts);
    common::OperationFile operation{};
    operation.broadcastPort = static_cast<uint16_t>(kFirstPort + own);
    WriteWhole(kTranscoderFolder + std::string(common::kOperationFile), common::RecordText(operation));
    SetTranscoderSetting("Port", kFirstHkPort + own, "HK");
}

void AddHongKong(int firstDay) {
    SetTranscoderSetting("EnableHk", 1);
    // One listing serves both calls, so that the past belongs to the companies written.
    const HkListing listing = MakeHkListing();
    WriteHkCompanies(listing);
    WriteHkPast(listing, firstDay);
}

// As Alt+S on the page of Shanghai's A shares would, for users who have saved no page of their own.
void StartOnQuotePage() {
    constexpr int kCategoriesItem = 2;
    common::SavedWindow window{};
    window.screenCode = terminal::MakeCode(terminal::kQuotePageGroup, kCategoriesItem);
    window.list = terminal::kFirstCategoryList;
    common::SetText(window.code, "600000");
    platform::File file;
    Require(file.Open(kTerminalDefaults, platform::Access::kWrite), kTerminalDefaults);
    Require(file.WriteAt(offsetof(common::UserConfig, windows), common::RecordBytes(window)),
            kTerminalDefaults);
}

// YYYYMMDD.
int WeekdayFrom(common::PackedDateTime day) {
    while (common::GetPackedWeekDay(day) % 6 == 0) day = common::NextPackedDay(day);
    // The loop has passed the days numbered 0 and 6, the two that 6 divides, so a Saturday gives
    // the following Monday. Holidays are not considered.
    return common::PackedToDate(day);
}

int FirstDay() { return WeekdayFrom(common::PackDateTime(platform::WallTime().Date8(), 0)); }

}  // namespace

DataRoot::DataRoot(const std::string& folder, const Listing& listing) {
    Require(platform::CreateFolders(folder), folder);
    Require(platform::SetCurrentFolder(folder), folder);
    // Checked before any file is written, so that a folder with other files in it stays as it was.
    if (!Exists(kMark) && HoldsAnything())
        throw std::runtime_error(folder + " holds files that are not the sample's. Choose another --root.");
    // The mark exists before the copying, so that a root whose setup broke off is known as the
    // sample's on the next run and completed.
    Require(Exists(kMark) ? mark_.Open(kMark, platform::Access::kReadWrite) : mark_.Create(kMark), folder);
    // The locked byte lies behind all data, so the lock covers none of the date's text.
    if (platform::Failed(mark_.LockRange(platform::kBehindAllData, 1)))
        throw std::runtime_error("A day is being played in " + folder + " already.");

    // This goes first, so that the folder gets its lower-case name; the second copy then finds it
    // when it looks for SYSDATA.
    CopyMissing(SAMPLE_ROOT "/SYSDATA/", kDataTree + std::string("/"));
    CopyMissing(SAMPLE_ROOT "/", "./");
    ConnectTerminal();
    RenameExchangeFiles();
    // A root is whole before it gives its first date.
    if (mark_.GetLength() > 0) return;
    // At high speeds the repos' last quotes come some minutes behind their close.
    for (const char* market : {"MARKET0", "MARKET1"}) SetTranscoderSetting("ENDTIME", 1600, market);
    ChooseOwnPorts();
    StartOnQuotePage();
    WriteCompanyFiles(listing);
    WriteNewsMenus();
    WriteReport(listing);
    WritePast(listing, FirstDay());
    AddHongKong(FirstDay());
}

int DataRoot::TakeNextDate() {
    std::string text;
    Require(platform::ReadFile(kMark, text), kMark);
    // A new mark is empty and holds no date; the first day is then today or, at a weekend, the
    // Monday after.
    const int last = common::ParseInt(text);
    const int date =
        last > 0 ? WeekdayFrom(common::NextPackedDay(common::PackDateTime(last, 0))) : FirstDay();
    WriteNews(date);
    WriteHkNews(date);
    WriteReportDate(date);
    // Written last, so that a failure above leaves the old date and the same day is tried again.
    // Dates have eight digits, so the new text covers the old one wholly.
    Require(mark_.WriteAt(0, common::BytesOf(std::to_string(date) + '\n')), kMark);
    return date;
}

void SetTranscoderSetting(const char* key, int value, const char* section) {
    const std::string path = kTranscoderFolder + std::string(transcoder::kSettingsFile);
    transcoder::MIniFile ini;
    Require(ini.Open(path), path);
    Require(ini.WriteInteger(section, key, value), path);
    // Closing can fail as well, so it is checked like the writing.
    Require(ini.Close(), path);
}

}  // namespace sample
