// Where the terminal's files lie. It runs two folders below the data root. Nothing here looks at the disk.
// A market without a number gives an empty path, which no file has; so does a code or a provider's name that
// would lead out of its folder.
#pragma once

#include <string>
#include <string_view>

#include "terminal/core/base/stock_ref.h"
#include "terminal/core/base/user.h"

namespace terminal {

// Whether the path leads to the folder or to what is in it, however both are spelled.
bool LiesIn(std::string_view path, std::string_view folder);

constexpr char kDefaultInfoRoot[] = "..\\..\\SYSDATA\\DEVIRO\\";

// In the data root, in "SYSDATA", in "SYSCFG\CFG" and in the terminal's own folder below that.
std::string RootPath(std::string_view name);
std::string DataPath(std::string_view name);
std::string ConfigPath(std::string_view name);
std::string OwnConfigPath(std::string_view name);
// In the user's folder, and in the terminal's own folder below that.
std::string UserPath(const User& user, std::string_view name);
std::string OwnUserPath(const User& user, std::string_view name);

// As "SHASE\" and ".SHA".
std::string MarketDirectory(int market);
std::string MarketExtension(int market);

enum class SystemFile { kMdxInfo, kAlarms, kBackground, kUserRecord, kUserList, kIndicatorParams };
std::string BuildSystemFilePath(SystemFile file, const User& user = {});

enum class MarketFile {
    kInfo,
    kNow,
    kNowEx,
    kTrend,
    kTicks,
    kAlerts,
    kBrokerQueues,
    kCdptbp,
    kBaseTable,
    kWarrantTable,
    kShareReformTable,
};
std::string BuildMarketFilePath(int market, MarketFile file);

enum class HistoryFile { kMinutes, kDays, kCompanyText, kExRights, kOneMinute };
// The provider counts for the company text only.
std::string BuildHistoryFilePath(int market, std::string_view code, HistoryFile file,
                                 std::string_view provider = {});

// The marks in the data tree, and the information service's older and recent ones.
enum class InfoMarks { kOwn = 0, kHistory = 1, kRecent = 2 };
std::string BuildInfoMarkPath(int market, std::string_view code, InfoMarks kind, std::string_view infoRoot);

// The provider's menu for a security, and a file that this menu names.
std::string BuildStockInfoPath(int market, std::string_view code, std::string_view name = "MENU.INI");
// The provider's strip beside the security's picture.
std::string BuildInfoStripPath(int market, std::string_view code);

// Kind 0 has the self-selected lists, 1 to 5 the blocks; the user's older file of lists is one of its own.
constexpr int kOldListsKind = 10;
std::string BuildBlockFilePath(int kind, const User& user, std::string_view infoRoot);

}  // namespace terminal
