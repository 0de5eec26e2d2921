#include "terminal/core/base/paths.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(Paths, LeadToTheFilesOfTheDataRoot) {
    const User user{.name = "WANG", .folder = kRegisteredUsersFolder};
    const std::pair<std::string, std::string> cases[] = {
        {BuildSystemFilePath(SystemFile::kMdxInfo), R"(sysdata\realtime\mdxinfo.dat)"},
        {BuildSystemFilePath(SystemFile::kAlarms, user), R"(USER1\WANG\RUKD\ALARM.DAT)"},
        {BuildSystemFilePath(SystemFile::kUserRecord, user), R"(USER1\WANG\USER.DAT)"},
        {BuildSystemFilePath(SystemFile::kIndicatorParams), R"(SYSCFG\CFG\RUKD\TECHPARA.INI)"},
        {BuildMarketFilePath(kShanghai, MarketFile::kTicks), R"(sysdata\realtime\Shase\ruktran.sha)"},
        {BuildMarketFilePath(kHongKong, MarketFile::kTicks), R"(sysdata\realtime\Hkse\ruktrann.hk)"},
        {BuildMarketFilePath(kHongKong, MarketFile::kBrokerQueues), R"(sysdata\realtime\Hkse\rukbok.hk)"},
        {BuildMarketFilePath(kFutures, MarketFile::kCdptbp), R"(sysdata\history\Mervo\CDPTBP.mrv)"},
        {BuildMarketFilePath(kShenzhen, MarketFile::kShareReformTable),
         R"(sysdata\history\Sznse\szgqfz.dbf)"},
        {BuildHistoryFilePath(kHongKong, "00001 ", HistoryFile::kDays),
         R"(sysdata\history\Hkse\day\00001.day)"},
        {BuildHistoryFilePath(kNeeq, "430001", HistoryFile::kCompanyText, "DEVIRO"),
         R"(sysdata\history\Neeq\base\DEVIRO\430001.f10)"},
        {BuildInfoMarkPath(kShanghai, "600000", InfoMarks::kOwn, "unused"),
         R"(SYSDATA\ZADA\Shase\INFO2\600000.RID)"},
        {BuildInfoMarkPath(kShanghai, "600000", InfoMarks::kHistory, kDefaultInfoRoot),
         R"(SYSDATA\DEVIRO\Shase\INFO1\600000.HID)"},
        {BuildStockInfoPath(kShenzhen, "000001", R"(A\B.IDX)"), R"(SYSDATA\ZADA\Sznse\INFO3\000001\A\B.IDX)"},
        {BuildBlockFilePath(kOldListsKind, user, ""), R"(USER1\WANG\RUKD\BLOCKS.INI)"},
        {BuildBlockFilePath(4, user, ""), R"(SYSCFG\CFG\GNBK.INI)"},
        {BuildBlockFilePath(5, user, kDefaultInfoRoot), R"(SYSDATA\DEVIRO\SYSBLK.INI)"}};
    for (const auto& [path, belowRoot] : cases) EXPECT_EQ(path, "..\\..\\" + belowRoot);
}

TEST(Paths, AreEmptyForUnknownMarketsAndForNamesThatLeaveTheirFolder) {
    for (const std::string& path :
         {BuildMarketFilePath(kMarketCount, MarketFile::kNow),
          BuildHistoryFilePath(-1, "1", HistoryFile::kDays), BuildBlockFilePath(6, {}, ""),
          BuildHistoryFilePath(kFutures, "../../", HistoryFile::kDays),
          BuildHistoryFilePath(kShanghai, "600000", HistoryFile::kCompanyText, ".."),
          BuildInfoMarkPath(kFutures, "..\\A", InfoMarks::kOwn, ""), BuildInfoStripPath(kFutures, "..\\A"),
          BuildStockInfoPath(kFutures, "..    "), BuildStockInfoPath(kShanghai, "600000", "A\\..\\..\\B")})
        EXPECT_EQ(path, "");
}

}  // namespace
}  // namespace terminal
