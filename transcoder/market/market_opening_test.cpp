#include "transcoder/market/market_opening.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>

#include "platform/clock.h"
#include "platform/test_account.h"
#include "transcoder/market/files/info_file.h"
#include "transcoder/market/test_market.h"

namespace transcoder {
namespace {

const std::string kShanghaiFolder = "sysdata\\realtime\\Shase\\";

void Write(const std::string& path, std::string_view content) {
    platform::CreateFolders(platform::FolderPart(path));
    platform::ReplaceFile(path, content);
}

class MarketOpeningTest : public testing::Test {
protected:
    // The files by which a market sees that it was open today.
    void MakeFiles() {
        market_.context.needsFullInit = true;
        ASSERT_TRUE(InitInfoFile(market_.context));
        for (const char* name : {"ruknow.sha", "rukhisn.sha", "ruktran.sha"})
            Write(kShanghaiFolder + name, "");
        market_.context.needsFullInit = false;
    }

    platform::ManualClock clock_{{2024, 3, 5, 9, 0, 0}};
    TestMarket market_{
        kShanghai,
        {MakeQuote(kShanghai, 0, "000001", "index"), MakeQuote(kShanghai, 1, "600000", "stock")},
        {}};
    MarketContext& context_ = market_.context;
};

TEST_F(MarketOpeningTest, ReloadsOnlyTheWholeFilesOfToday) {
    MakeFiles();
    EXPECT_EQ(CheckFullInit(context_), false);

    for (const char* name : {"ruknow.sha", "rukhisn.sha", "ruktran.sha", "rukinfo.sha"}) {
        MakeFiles();
        platform::DeleteFile(kShanghaiFolder + name);
        EXPECT_EQ(CheckFullInit(context_), true) << name;
    }
    MakeFiles();
    clock_.SetTime({2024, 3, 6, 9, 0, 0});
    EXPECT_EQ(CheckFullInit(context_), true);
    EXPECT_EQ(context_.clock.Date(), 20240306);
    EXPECT_EQ(market_.host.state.tradingClock, platform::WallSeconds());
}

TEST_F(MarketOpeningTest, ADelayedMarketStandsBehindTheClock) {
    TestMarket delayed(kShanghai, {}, {.SSDelay = 15});
    clock_.SetTime({2024, 3, 5, 9, 31, 0});
    StartClock(delayed.context);
    EXPECT_EQ(delayed.context.clock.Minute(), 556);
    clock_.SetTime({2024, 3, 5, 0, 5, 0});
    StartClock(delayed.context);
    EXPECT_EQ(delayed.context.clock.Minute(), 0);
}

TEST_F(MarketOpeningTest, ARequestCountsOnce) {
    MakeFiles();
    market_.host.state.g_bForceFullInit[kShanghai] = true;
    EXPECT_EQ(CheckFullInit(context_), true);
    EXPECT_EQ(CheckFullInit(context_), true) << "until the files are made";
    context_.mustBeginAfresh = false;
    EXPECT_EQ(CheckFullInit(context_), false);
}

TEST_F(MarketOpeningTest, FilesThatComeBackAreReloaded) {
    MakeFiles();
    platform::RenameFile(kShanghaiFolder + "ruknow.sha", "away");
    EXPECT_EQ(CheckFullInit(context_), true);
    platform::RenameFile("away", kShanghaiFolder + "ruknow.sha");
    EXPECT_EQ(CheckFullInit(context_), false);
}

TEST_F(MarketOpeningTest, AFolderWithoutRightsTellsNothingOfItsFiles) {
    MakeFiles();
    const std::string folder = platform::Path(kShanghaiFolder).Real();
    ASSERT_EQ(chmod(".", 0755) + chmod(folder.c_str(), 0), 0);
    EXPECT_EQ(platform::AskAsOffice([&] { return CheckFullInit(context_); }), std::nullopt);
    EXPECT_FALSE(platform::AskAsOffice([&] { return BackupRealtimeFiles(context_); }));
    ASSERT_EQ(chmod(folder.c_str(), 0755), 0);

    // As while the tree isn't mounted: there is none, and none can be made.
    std::filesystem::rename("sysdata/realtime/Shase", "away");
    ASSERT_EQ(chmod("sysdata/realtime", 0555), 0);
    EXPECT_EQ(platform::AskAsOffice([&] { return CheckFullInit(context_); }), std::nullopt);
    ASSERT_EQ(chmod("sysdata/realtime", 0755), 0);
    std::filesystem::rename("away", "sysdata/realtime/Shase");
    EXPECT_EQ(CheckFullInit(context_), false);
}

TEST_F(MarketOpeningTest, AnotherAccountsFilesAreInTheWayOnlyWhereTheyAreWrittenOver) {
    ASSERT_EQ(chmod(".", 0755), 0);
    for (const auto& [name, canReplace] : {std::pair("ruknow.sha", false),
                                           {"ruktran.sha", true},
                                           {"ruknowe2.sha", true},
                                           {"ruknowe3.sha", true}}) {
        Write(kShanghaiFolder + name, "");
        ASSERT_EQ(chmod(platform::Path(kShanghaiFolder + name).Real().c_str(), 0444), 0);
        EXPECT_EQ(platform::AskAsOffice([&] { return CanReplaceFiles(context_); }), canReplace) << name;
        platform::DeleteFile(kShanghaiFolder + name);
    }
}

TEST_F(MarketOpeningTest, RoomGrowsWithTheSourceAndTheFiles) {
    MakeFiles();
    MarketContext restarted(market_.host, kShanghai);
    restarted.categories.Publish(context_.categories.Get());
    std::atomic<int>& needed = market_.host.state.stocksNeeded[kShanghai];
    needed = 1;
    ASSERT_TRUE(AllocSpace(restarted));
    EXPECT_EQ(restarted.day->Capacity(), 2) << "the files have more than the source";

    needed = 5;
    ASSERT_TRUE(AllocSpace(restarted));
    const auto day = restarted.day.Get();
    EXPECT_EQ(day->Capacity(), 5);
    needed = 3;
    ASSERT_TRUE(AllocSpace(restarted));
    needed = kMaximumStocks + 1;
    EXPECT_FALSE(AllocSpace(restarted));
    EXPECT_EQ(restarted.day.Get(), day);
}

TEST_F(MarketOpeningTest, AFullInitialisationDropsTheTradesOfTheDayBefore) {
    const std::string path = kShanghaiFolder + "contract.dat";
    Write(path, "trades");
    ClearContractFile(context_);
    EXPECT_EQ(ReadWhole(path), "trades");
    context_.needsFullInit = true;
    ClearContractFile(context_);
    EXPECT_FALSE(platform::Exists(path));
}

TEST_F(MarketOpeningTest, FilesOfAFailedInitialisationAreSetAside) {
    const std::string backup = kShanghaiFolder + "20240305.Que\\";
    MakeFiles();
    Write(kShanghaiFolder + "ruknow.sha", "new");
    Write(kShanghaiFolder + "rukvbs.sha", "volumes");
    EXPECT_TRUE(BackupRealtimeFiles(context_));

    EXPECT_FALSE(context_.files.IsOpen(RealtimeFile::kInfo));
    for (const char* name : {"rukinfo.sha", "ruknow.sha", "rukhisn.sha", "ruktran.sha", "rukvbs.sha"}) {
        EXPECT_FALSE(platform::Exists(kShanghaiFolder + name)) << name;
        EXPECT_TRUE(platform::Exists(backup + name)) << name;
    }
    EXPECT_EQ(ReadWhole(backup + "ruknow.sha"), "new");

    // The first copy stays, and others have the date of their own day.
    Write(kShanghaiFolder + "ruknow.sha", "newer");
    EXPECT_TRUE(BackupRealtimeFiles(context_));
    EXPECT_EQ(ReadWhole(backup + "ruknow.sha"), "new");
    EXPECT_EQ(ReadWhole(kShanghaiFolder + "20240305-2.Que\\ruknow.sha"), "newer");
    Write(kShanghaiFolder + "rukinfo.sha", common::TextOf(common::ArrayBytes(std::vector{20240304, 0})));
    EXPECT_TRUE(BackupRealtimeFiles(context_));
    EXPECT_TRUE(platform::Exists(kShanghaiFolder + "20240304.Que\\rukinfo.sha"));

    // Where no folder can be made, as on a full disk, each time again.
    for (const std::string start : {"20240305-3", "20240305-4"}) {
        std::filesystem::create_symlink("missing/folder", "sysdata/realtime/Shase/" + start + ".Que");
        Write(kShanghaiFolder + "ruknow.sha", start);
        EXPECT_TRUE(BackupRealtimeFiles(context_));
        EXPECT_EQ(ReadWhole(kShanghaiFolder + start + "-ruknow.sha"), start);
    }
}

}  // namespace
}  // namespace transcoder
