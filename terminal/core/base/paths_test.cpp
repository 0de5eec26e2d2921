/*
 * Compares built paths with literals, so that a change in a helper or in the shared tables of
 * names shows here, without any file on the disk. One test goes through paths that must come out
 * whole, the other through input that must give an empty one.
 */
#include "terminal/core/base/paths.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(Paths, LeadToTheFilesOfTheDataRoot) {
    const User user{.name = "WANG", .folder = kRegisteredUsersFolder};
    // The second of each pair leaves out the way up to the root, which the loop adds. Some inputs
    // carry a rule: the blank in "00001 " must vanish, "unused" must not appear for the own marks,
    // and "A\B.IDX" may lead into a subfolder.
    const std::pair<std::string, std::string> cases[] = {
        {BuildSystemFilePath(SystemFile::kMdxInfo), R"(SYSDATA\REALTIME\MDXINFO.DAT)"},
        {BuildSystemFilePath(SystemFile::kAlarms, user), R"(USER1\WANG\RUKD\ALARM.DAT)"},
        {BuildSystemFilePath(SystemFile::kUserRecord, user), R"(USER1\WANG\USER.DAT)"},
        {BuildSystemFilePath(SystemFile::kIndicatorParams), R"(SYSCFG\CFG\RUKD\TECHPARA.INI)"},
        {BuildMarketFilePath(kShanghai, MarketFile::kTicks), R"(SYSDATA\REALTIME\SHASE\RUKTRAN.SHA)"},
        {BuildMarketFilePath(kHongKong, MarketFile::kTicks), R"(SYSDATA\REALTIME\HKSE\RUKTRANN.HK)"},
        {BuildMarketFilePath(kHongKong, MarketFile::kBrokerQueues), R"(SYSDATA\REALTIME\HKSE\RUKBOK.HK)"},
        {BuildMarketFilePath(kFutures, MarketFile::kCdptbp), R"(SYSDATA\HISTORY\MERVO\CDPTBP.MRV)"},
        {BuildMarketFilePath(kShenzhen, MarketFile::kShareReformTable),
         R"(SYSDATA\HISTORY\SZNSE\SZGQFZ.DBF)"},
        {BuildHistoryFilePath(kHongKong, "00001 ", HistoryFile::kDays),
         R"(SYSDATA\HISTORY\HKSE\DAY\00001.DAY)"},
        {BuildHistoryFilePath(kNeeq, "430001", HistoryFile::kCompanyText, "DEVIRO"),
         R"(SYSDATA\HISTORY\NEEQ\BASE\DEVIRO\430001.F10)"},
        {BuildInfoMarkPath(kShanghai, "600000", InfoMarks::kOwn, "unused"),
         R"(SYSDATA\ZADA\SHASE\INFO2\600000.RID)"},
        {BuildInfoMarkPath(kShanghai, "600000", InfoMarks::kHistory, kDefaultInfoRoot),
         R"(SYSDATA\DEVIRO\SHASE\INFO1\600000.HID)"},
        {BuildStockInfoPath(kShenzhen, "000001", R"(A\B.IDX)"), R"(SYSDATA\ZADA\SZNSE\INFO3\000001\A\B.IDX)"},
        {BuildBlockFilePath(kOldListsKind, user, ""), R"(USER1\WANG\RUKD\BLOCKS.INI)"},
        {BuildBlockFilePath(4, user, ""), R"(SYSCFG\CFG\GNBK.INI)"},
        {BuildBlockFilePath(5, user, kDefaultInfoRoot), R"(SYSDATA\DEVIRO\SYSBLK.INI)"}};
    for (const auto& [path, belowRoot] : cases) EXPECT_EQ(path, "..\\..\\" + belowRoot);
}

TEST(Paths, AreEmptyForUnknownMarketsAndForNamesThatLeaveTheirFolder) {
    // kMarketCount is the first number past the valid ones, and -1 the last before them. "..    "
    // becomes ".." only when its blanks are cut. "A\..\..\B" has its steps up in the middle, where
    // a look at the beginning alone would miss them.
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
