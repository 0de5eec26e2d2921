#include "transcoder/app/engine/msg_timer.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

namespace fs = std::filesystem;
using testing::Optional;
using testing::UnorderedElementsAre;

constexpr int kDay = 24 * 60 * 60;
constexpr const char* kTips = "sysdata/ruktips.txt";

// The name is taken as it stands.
void PutAged(const fs::path& path, int seconds, std::string_view text = "") {
    fs::create_directories(fs::absolute(path).parent_path());
    std::ofstream(path) << text;
    fs::last_write_time(path, std::chrono::file_clock::from_sys(std::chrono::sys_seconds(
                                  std::chrono::seconds(platform::WallSeconds() - seconds))));
}

void Configure(const std::string& settings, const std::string& folders) {
    PutFile("l2mdx.ini", "[SETTING]\n" + settings);
    PutFile("netdrv.ini", "[path]\n" + folders);
}

std::vector<std::string> NamesIn(const fs::path& folder) {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(folder)) names.push_back(entry.path().filename());
    return names;
}

class MsgTimerTest : public testing::Test {
protected:
    int Prune() {
        timer_.RequestPruning();
        timer_.Pass();
        return timer_.GetFileCount();
    }
    std::optional<std::string> TipsAt(int hour, int minute) {
        clock_.SetTime({2024, 3, 5, hour, minute, 0});
        timer_.Pass();
        return timer_.TakeTips();
    }

    const platform::TestFolder folder_;
    platform::ManualClock clock_{{2024, 3, 5, 10, 12, 0}};
    MsgTimer timer_{"."};
};

TEST_F(MsgTimerTest, DeletesOnRequestWhatIsOlderThanTheLimit) {
    Configure("KeepInfoDays=3", "SHMSG=sh\\\nSHNOTE=missing\nSZMSG=\nSZNOTE=SZ");
    PutAged("sh/exact.txt", 3 * kDay);
    PutAged("sh/older.txt", 3 * kDay + 60);
    PutAged("sh/.hidden", 9 * kDay);
    PutAged("sh/sub/deep.txt", 9 * kDay);
    fs::last_write_time("sh/sub", fs::last_write_time("sh/sub/deep.txt"));
    PutAged("sz/new", 0);
    PutAged("sz/old", 9 * kDay);
    PutAged("unrelated.txt", 9 * kDay);
    timer_.Pass();
    EXPECT_EQ(timer_.GetFileCount(), MsgTimer::kNotCounted);

    EXPECT_EQ(Prune(), 2);
    EXPECT_THAT(NamesIn("sh"), UnorderedElementsAre("exact.txt", ".hidden", "sub"));
    EXPECT_THAT(NamesIn("sz"), UnorderedElementsAre("new"));
    EXPECT_TRUE(fs::exists("unrelated.txt"));
    EXPECT_EQ(timer_.TakeFailedDelete(), std::nullopt);

    clock_.SetTime({2024, 3, 6, 9, 0, 0});
    timer_.Pass();
    EXPECT_TRUE(fs::exists("sh/exact.txt"));
    EXPECT_EQ(Prune(), 1);
}

TEST_F(MsgTimerTest, KeepsOverAWeekendWhatNobodyHasListed) {
    Configure("KeepInfoDays=1", "SHMSG=sh");
    clock_.SetTime({2024, 3, 4, 9, 0, 0});
    constexpr int kSinceFriday = 3 * kDay + 9 * 3600;
    PutAged("sh/friday", kSinceFriday);
    PutAged("sh/thursday", kSinceFriday + 1);
    EXPECT_EQ(Prune(), 1);
    EXPECT_THAT(NamesIn("sh"), UnorderedElementsAre("friday"));
}

TEST_F(MsgTimerTest, ANameLeadsToNoOtherFileThanItsOwn) {
    Configure("KeepInfoDays=1", "SHMSG=sh");
    fs::create_directories("sh/sub");
    PutAged("victim", 2 * kDay);
    PutAged("sh/sub\\..\\..\\victim", 2 * kDay);
    PutAged("sh/公告", 2 * kDay);
    PutAged(common::ToUtf8("sh/通知"), 2 * kDay);
    PutAged("sh/TWIN", 2 * kDay);
    PutAged("sh/twin", 0);
    EXPECT_EQ(Prune(), 1);
    EXPECT_THAT(NamesIn("sh"), UnorderedElementsAre("sub", "twin"));
    EXPECT_TRUE(fs::exists("victim"));
}

TEST_F(MsgTimerTest, CountsAFolderOnceAndAdvisesAboveTheLimit) {
    for (const char* name : {"news/a", "news/b", "news/c"}) PutAged(name, 900 * kDay);
    fs::create_directory_symlink("news", "link");
    const std::pair<const char*, bool> cases[] = {
        {"MsgPopUp=1\nMsgLimit=2", true},
        {"MsgPopUp=1\nMsgLimit=3\nKeepInfoDays=-1", false},
        {"MsgPopUp=0\nMsgLimit=2", false},
        {"MsgPopUp=1\nKeepInfoDays=2000000000", false},
    };
    for (const auto& [settings, advises] : cases) {
        Configure(settings, "SHMSG=news\nSHNOTE=.\\NEWS\\\nSZMSG=news/../news\nSZNOTE=link");
        EXPECT_EQ(Prune(), 3) << settings;
        EXPECT_EQ(timer_.TakeCleanupAdvice(), advises) << settings;
        EXPECT_FALSE(timer_.TakeCleanupAdvice());
    }
}

TEST_F(MsgTimerTest, AFailedDeleteEndsTheDeletingButNotTheCounting) {
    Configure("KeepInfoDays=1", "SHMSG=locked\nSZMSG=open");
    for (const char* name : {"locked/a", "locked/b", "open/c"}) PutAged(name, 2 * kDay);
    for (const char* name : {".", "l2mdx.ini", "netdrv.ini", "open"}) fs::permissions(name, fs::perms::all);
    fs::permissions("locked", fs::perms(0555));
    // Nothing is refused to root.
    const uid_t user = geteuid();
    ASSERT_EQ(seteuid(user == 0 ? 65534 : user), 0);
    const int count = Prune();
    ASSERT_EQ(seteuid(user), 0);
    fs::permissions("locked", fs::perms::all);

    EXPECT_EQ(count, 2);
    EXPECT_THAT(timer_.TakeFailedDelete(), Optional(std::string("locked\\a")));
    EXPECT_EQ(timer_.TakeFailedDelete(), std::nullopt);
    EXPECT_TRUE(fs::exists("open/c"));
    EXPECT_EQ(Prune(), 0);
}

TEST_F(MsgTimerTest, AStopRequestEndsThePruningWithoutACount) {
    Configure("KeepInfoDays=1", "SHMSG=sh");
    PutAged("sh/old", 2 * kDay);
    platform::Thread thread;
    thread.Start("stopped", [&] {
        thread.RequestStop();
        EXPECT_EQ(Prune(), MsgTimer::kNotCounted);
    });
    thread.WaitForEnd(platform::kForever);
    EXPECT_TRUE(fs::exists("sh/old"));
}

TEST(MsgTimerThread, ServesARequestThatComesDuringAPruning) {
    const platform::TestFolder folder;
    const auto vanishes = [](const char* path) {
        const uint64_t start = platform::TickMillis();
        while (fs::exists(path) && platform::TickMillis() - start < 30'000) platform::Yield();
        return !fs::exists(path);
    };
    Configure("KeepInfoDays=1", "SHMSG=sh");
    // On a weekend the latest trading day began longer ago.
    for (int i = 1000; i < 3000; ++i) PutAged("sh/" + std::to_string(i), 9 * kDay);
    MsgTimer timer(".");
    timer.RequestPruning();
    timer.Start();
    ASSERT_TRUE(vanishes("sh/1000"));
    PutAged("sh/late", 9 * kDay);
    timer.RequestPruning();
    EXPECT_TRUE(vanishes("sh/late"));
    timer.Stop();
}

TEST_F(MsgTimerTest, NewTipsComeOnceAtTheNextHalfHour) {
    PutAged(kTips, 0, "第一条");
    EXPECT_EQ(TipsAt(10, 29), std::nullopt);
    EXPECT_THAT(TipsAt(10, 30), Optional(std::string("第一条")));
    EXPECT_EQ(timer_.TakeTips(), std::nullopt);
    EXPECT_EQ(TipsAt(11, 0), std::nullopt);

    PutAged(kTips, 0, "第二条");
    EXPECT_EQ(TipsAt(11, 0), std::nullopt);
    // No pass fell into the minute of the look.
    EXPECT_THAT(TipsAt(11, 33), Optional(std::string("第二条")));

    PutAged(kTips, 0, "");
    EXPECT_EQ(TipsAt(12, 0), std::nullopt);
}

TEST_F(MsgTimerTest, TipsFromBeforeTodayAreShownOnlyOnDemand) {
    EXPECT_EQ(TipsAt(10, 30), std::nullopt);
    EXPECT_EQ(timer_.ReadTips(), "");
    PutAged(kTips, 11 * 3600, "昨天\r\n");
    EXPECT_EQ(TipsAt(11, 0), std::nullopt);
    EXPECT_EQ(timer_.ReadTips(), "昨天\r\n");
}

TEST_F(MsgTimerTest, AStartInTheMinuteOfALookHasThatLook) {
    PutAged(kTips, 0, "今天");
    for (const int minute : {30, 31}) {
        clock_.SetTime({2024, 3, 5, 10, minute, 59 * (minute == 30)});
        MsgTimer timer(".");
        timer.Pass();
        EXPECT_EQ(timer.TakeTips().has_value(), minute == 30);
    }
}

}  // namespace
}  // namespace transcoder
