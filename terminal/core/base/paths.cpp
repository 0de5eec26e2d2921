/*
 * Joins names to paths by stacking short helpers: OwnUserPath adds to UserPath, and that to
 * RootPath, which puts the way up to the data root in front. The builders that take a market check
 * it before they use it as an index, and an empty string is their answer to what they turn down.
 * Paths of shared files pass through SharedPath, while users' names, codes and providers keep
 * their spelling. LiesIn goes the other way and compares two finished paths step by step.
 */
#include "terminal/core/base/paths.h"

#include <algorithm>
#include <vector>

#include "common/datatree/file_names.h"
#include "common/text.h"
#include "platform/paths.h"

namespace terminal {
namespace {

// IsMarket checks against kMarketCount, and the number then indexes this table. With fewer entries
// a valid market would read past its end.
static_assert(std::size(common::kMarketFileNames) == kMarketCount);

constexpr std::string_view kSeparators = "\\/";

bool IsMarket(int market) { return market >= 0 && market < kMarketCount; }

// A name without a separator can only leave its folder as "..". Blanks at the end are cut before
// comparing, because FileName cuts them too: "..  " would become ".." later. An empty name passes,
// as the default provider has to.
bool StaysInFolder(std::string_view name) {
    return platform::FolderPart(name).empty() && common::TrimRight(name) != "..";
}

// The terminal spells all names in capitals, also where it tells of a damaged file.
std::string SharedPath(std::string_view path) { return RootPath(common::ToUpper(path)); }

std::string OwnInfoFolder(int market) { return DataPath("ZADA\\") + MarketDirectory(market); }

// Codes may be filled up with blanks: "00001 " with ".DAY" gives "00001.DAY". The extension brings
// its own dot.
std::string FileName(std::string_view code, std::string_view extension) {
    return std::string(common::TrimRight(code)).append(extension);
}

// All spellings of a path have the same steps. One from the root begins with an empty step.
std::vector<std::string> StepsOf(std::string_view path) {
    // "..\..\SYSDATA\" gives "..", ".." and "sysdata": the separator at the end leaves only an
    // empty piece, which is dropped. "/a" gives an empty step and "a", so it never equals a plain
    // "a".
    std::vector<std::string> steps;
    if (common::FindAnyOf(path, kSeparators) == 0) steps.emplace_back();
    for (const std::string_view piece : common::Split(path, '\\'))
        for (const std::string_view step : common::Split(piece, '/'))
            if (!step.empty() && step != ".") steps.push_back(common::ToLower(step));
    return steps;
}

}  // namespace

// The folder's steps must all be matched at the start of the path. Whole steps are compared, so
// "ab" isn't in "a". A ".." further down could lead out again, so "a\..\c" isn't in "a" either. An
// empty step below is found when the folder has no steps and the path begins at the root.
bool LiesIn(std::string_view path, std::string_view folder) {
    const auto steps = StepsOf(path);
    const auto folderSteps = StepsOf(folder);
    const auto [below, unmatched] = std::ranges::mismatch(steps, folderSteps);
    return unmatched == folderSteps.end() &&
           std::none_of(below, steps.end(), [](const auto& step) { return step == ".." || step.empty(); });
}

std::string RootPath(std::string_view name) { return std::string("..\\..\\").append(name); }
std::string DataPath(std::string_view name) { return RootPath("SYSDATA\\").append(name); }
std::string ConfigPath(std::string_view name) { return RootPath("SYSCFG\\CFG\\").append(name); }
std::string OwnConfigPath(std::string_view name) { return ConfigPath("RUKD\\").append(name); }

// The user's folder has to end in a separator unless it is empty, since none is put between it and
// the name.
std::string UserPath(const User& user, std::string_view name) {
    return RootPath(user.folder + user.name + '\\').append(name);
}

std::string OwnUserPath(const User& user, std::string_view name) {
    return UserPath(user, "RUKD\\").append(name);
}

// An unknown market gives no lone backslash, which would look like a folder.
std::string MarketDirectory(int market) {
    return IsMarket(market) ? common::ToUpper(common::kMarketFileNames[market].folder) + "\\" : "";
}
std::string MarketExtension(int market) {
    return IsMarket(market) ? "." + common::ToUpper(common::kMarketFileNames[market].extension) : "";
}

// The user counts for the alarms and the user record only, so the others can be asked for without
// one.
std::string BuildSystemFilePath(SystemFile file, const User& user) {
    switch (file) {
        case SystemFile::kMdxInfo:
            return SharedPath(common::kMdxInfoPath);
        case SystemFile::kAlarms:
            return OwnUserPath(user, "ALARM.DAT");
        case SystemFile::kBackground:
            return OwnConfigPath("RUKBACK.PCX");
        case SystemFile::kUserRecord:
            return UserPath(user, "USER.DAT");
        case SystemFile::kUserList:
            return DataPath("USER\\USERSYS.DAT");
        case SystemFile::kIndicatorParams:
            return OwnConfigPath("TECHPARA.INI");
    }
    return {};
}

std::string BuildMarketFilePath(int market, MarketFile file) {
    if (!IsMarket(market)) return {};
    const auto ofDay = [market](const char* name) {
        return SharedPath(common::MarketFilePath(common::kRealtimeTree, market, name));
    };
    // These names are written small, and SharedPath makes them capitals: "gqfz" for Shenzhen ends
    // as "SZGQFZ.DBF", with the market's prefix from MarketTablePath.
    const auto table = [market](const char* name) {
        return SharedPath(common::MarketTablePath(market, name));
    };
    switch (file) {
        case MarketFile::kInfo:
            return ofDay(common::kInfoFileName);
        case MarketFile::kNow:
            return ofDay(common::kNowFileName);
        case MarketFile::kNowEx:
            return ofDay(common::kNowExtraFileName);
        case MarketFile::kTrend:
            return ofDay(common::kTrendFileName);
        case MarketFile::kTicks:
            // Here the name itself depends on the market: RUKTRAN for Shanghai, but RUKTRANN for
            // Hong Kong.
            return ofDay(common::TickFileName(market));
        case MarketFile::kAlerts:
            return ofDay(common::kAlertFileName);
        case MarketFile::kBrokerQueues:
            return ofDay(common::kBrokerFileName);
        case MarketFile::kCdptbp:
            return SharedPath(common::MarketFilePath(common::kHistoryTree, market, common::kCdptbpFileName));
        case MarketFile::kBaseTable:
            return table("base");
        case MarketFile::kWarrantTable:
            return table("qzxx");
        case MarketFile::kShareReformTable:
            return table("gqfz");
    }
    return {};
}

std::string BuildHistoryFilePath(int market, std::string_view code, HistoryFile file,
                                 std::string_view provider) {
    // In the order of HistoryFile, whose value is the index: kDays is 1 and finds kDayLineFiles. A
    // new kind must be put at the same place in both.
    static constexpr common::SecurityFiles kKinds[] = {common::kFiveMinuteLineFiles, common::kDayLineFiles,
                                                       common::kCompanyTextFiles, common::kExRightsFiles,
                                                       common::kOneMinuteLineFiles};
    if (!IsMarket(market) || !StaysInFolder(code) || !StaysInFolder(provider)) return {};
    const common::SecurityFiles& kind = kKinds[static_cast<int>(file)];
    std::string folder = SharedPath(common::SecurityFilesFolder(kind, market));
    // Company texts lie one folder deeper, such as "BASE\DEVIRO\430001.F10". The provider is added
    // after SharedPath, so its spelling stays.
    if (file == HistoryFile::kCompanyText) folder.append(provider) += '\\';
    return folder + FileName(code, common::ToUpper(kind.extension));
}

std::string BuildInfoMarkPath(int market, std::string_view code, InfoMarks kind, std::string_view infoRoot) {
    if (!IsMarket(market) || !StaysInFolder(code)) return {};
    // The own marks ignore infoRoot. They share the folder and extension of the recent ones, so
    // only the root tells the two apart. An infoRoot must end in a separator.
    const std::string root = kind == InfoMarks::kOwn ? DataPath("ZADA\\") : std::string(infoRoot);
    return root + MarketDirectory(market) +
           (kind == InfoMarks::kHistory ? "INFO1\\" + FileName(code, ".HID")
                                        : "INFO2\\" + FileName(code, ".RID"));
}

std::string BuildStockInfoPath(int market, std::string_view code, std::string_view name) {
    if (!IsMarket(market) || !StaysInFolder(code)) return {};
    // The name may lead into subfolders, so its steps are checked one by one: "A\B.IDX" passes,
    // "A\..\..\B" fails at its second step.
    if (!std::ranges::all_of(common::Split(name, '\\'), StaysInFolder)) return {};
    // With a backslash for an extension, the trimmed code becomes a folder.
    return OwnInfoFolder(market) + "INFO3\\" + FileName(code, "\\").append(name);
}

std::string BuildInfoStripPath(int market, std::string_view code) {
    if (!IsMarket(market) || !StaysInFolder(code)) return {};
    // The extension is the market's here: code 600000 of Shanghai gives "INFO4\600000.SHA".
    return OwnInfoFolder(market) + "INFO4\\" + FileName(code, MarketExtension(market));
}

std::string BuildBlockFilePath(int kind, const User& user, std::string_view infoRoot) {
    static constexpr const char* kBlockFiles[] = {"ZSBK.INI", "HYBK.INI", "DYBK.INI", "GNBK.INI"};
    if (kind == 0) return OwnUserPath(user, "ZXG.INI");
    if (kind == kOldListsKind) return OwnUserPath(user, "BLOCKS.INI");
    // Kind 1 is the first entry, so 4 finds "GNBK.INI". Any number not named in this function,
    // such as 6, ends as an empty path.
    if (kind >= 1 && kind <= 4) return ConfigPath(kBlockFiles[kind - 1]);
    return kind == 5 ? std::string(infoRoot) + "SYSBLK.INI" : "";
}

}  // namespace terminal
