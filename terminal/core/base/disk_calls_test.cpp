/*
 * Checks what a caller gets while the disk hangs, fails or is merely slow. Calls hang on an event
 * that the test sets to play the server's return, and a folder that is a link to itself plays a
 * failing server until it is removed. What Hang starts is counted, and the fixture's end frees it
 * and waits until none is left, so that no such call runs on into the next test.
 */
#include "terminal/core/base/disk_calls.h"

#include <gtest/gtest.h>

#include "platform/disk_answers.h"
#include "platform/test_wait.h"
#include "platform/threads.h"
#include "terminal/core/base/test_root.h"

namespace terminal {
namespace {

using platform::kSuccess;
using platform::kTimedOut;

class DiskCallsTest : public testing::Test {
protected:
    // Calls in vain share one allowance of time, so a test takes a new one instead of what the
    // last has left.
    DiskCallsTest() { BeginDiskPass(); }
    ~DiskCallsTest() override { EXPECT_TRUE(IsQuiet()); }

    // Hangs until its server is back.
    platform::Result Hang(const std::string& path) {
        // Taken back only when the call ends. Where CallDisk would fail without making the call,
        // the count would stay up and the fixture's end would fail.
        ++hanging_;
        // The call may outlast the fixture, so it shares the event and points to a static count
        // instead of holding this.
        return CallDisk(path, [back = back_, hanging = &hanging_] {
            back->Wait(platform::kForever);
            --*hanging;
            return kSuccess;
        });
    }
    static platform::Result Ask(const std::string& path) {
        return CallDisk(path, [] { return kSuccess; });
    }
    void BringBack() { back_->Set(); }
    bool IsQuiet() {
        BringBack();
        return platform::Eventually([this] { return hanging_ == 0; });
    }

    const TestRoot root_;

private:
    static inline std::atomic<int> hanging_ = 0;
    // Stays set, so one BringBack frees the calls that hang and those that Hang makes later.
    const std::shared_ptr<platform::Event> back_ =
        std::make_shared<platform::Event>(platform::Event::Kind::kManualReset);
};

TEST_F(DiskCallsTest, WhatHangsIsWaitedForOnceAndKeepsNothingElseAway) {
    EXPECT_EQ(Hang("NEWS\\A.IDX"), kTimedOut);
    // Still the same file: neither case nor the kind of slash tells paths apart.
    EXPECT_EQ(Ask("news/a.idx"), kTimedOut) << "it is still pending";
    EXPECT_EQ(Ask("NEWS\\B.IDX"), kSuccess);
    EXPECT_EQ(Hang("NEWS\\C.IDX"), kTimedOut);
    EXPECT_EQ(Ask("NEWS\\B.IDX"), kTimedOut) << "two are pending in its folder";
    EXPECT_EQ(Ask("NEWS\\SHASE\\B.IDX"), kSuccess);
    EXPECT_EQ(Ask("DAY\\B.DAY"), kSuccess);
    EXPECT_FALSE(HasDiskComeBack());
    BringBack();
    EXPECT_TRUE(platform::Eventually(HasDiskComeBack));
    // One of the two calls has ended, but perhaps not this file's, so it is asked until it
    // answers.
    EXPECT_TRUE(platform::Eventually([] { return Ask("NEWS\\A.IDX") == kSuccess; }));
}

TEST_F(DiskCallsTest, WhatCameLateIsDropped) {
    const auto back = std::make_shared<platform::Event>();
    std::string text = "as it was";
    const auto read = [back](std::string& late) {
        // Set before it hangs, so the value is there when the caller gives up, but in AskDisk's
        // own string.
        late = "late";
        back->Wait(platform::kForever);
        return kSuccess;
    };
    EXPECT_EQ(AskDisk("A.TXT", text, read), kTimedOut);
    back->Set();
    EXPECT_TRUE(platform::Eventually(HasDiskComeBack));
    EXPECT_EQ(text, "as it was");
}

// What a page has found silent before doesn't count.
TEST_F(DiskCallsTest, WhoNeedsAFileWaitsForItsServersAnswer) {
    EXPECT_EQ(Hang("NEWS\\A.IDX"), kTimedOut);
    std::vector<std::string> awaited;
    const DiskNeed need([&](const std::string& path, int millis) {
        // Both waits below last until a silence of 800 ms is reported. BringBack then ends the
        // first, and removing the link the second.
        if (millis < 800) return;
        awaited.push_back(path);
        BringBack();
        std::filesystem::remove("AWAY");
    });
    EXPECT_EQ(Hang("NEWS\\A.IDX"), kSuccess);
    EXPECT_EQ(awaited[0], "NEWS\\A.IDX");

    // Nothing can be asked in such a folder, not even for what is missing.
    std::filesystem::create_symlink("AWAY", "AWAY");
    std::string text;
    int tries = 0;
    const auto read = [&](std::string& content) {
        ++tries;
        return platform::ReadFile("AWAY\\A.IDX", content);
    };
    // The first try fails at the link. The second finds the folder gone, which is an answer.
    EXPECT_EQ(AskDisk("AWAY\\A.IDX", text, read), platform::kNotFound);
    EXPECT_EQ(tries, 2) << "it was made again once the server was back";
}

// It ends well however late, and is made again as a whole behind a failure of the server.
TEST_F(DiskCallsTest, ATaskIsOverWhenItIsOver) {
    std::filesystem::create_symlink("AWAY", "AWAY");
    std::atomic<int> begun = 0;
    const auto task = StartDiskTask("AWAY\\A.TXT", [&] {
        ++begun;
        return CallDisk("AWAY\\A.TXT", [] { return platform::ReplaceFile("AWAY\\A.TXT", "text"); });
    });
    EXPECT_FALSE(task->HasEnded(300));
    std::filesystem::remove("AWAY");
    std::filesystem::create_directory("AWAY");
    EXPECT_TRUE(task->HasEnded(5000));
    EXPECT_EQ(task->GetResult(), kSuccess);
    // The inner CallDisk doesn't try again by itself. Its failure ends the whole body, which then
    // runs a second time in the real folder.
    EXPECT_EQ(begun, 2);
    EXPECT_EQ(ReadWhole("AWAY\\A.TXT"), "text");
}

TEST_F(DiskCallsTest, ATaskMayHearAnswersWithWhatGoesWithIt) {
    PutFile("A.TXT", "text");
    struct Owned {
        // Goes last, and closing it is answered too.
        platform::File file;
        // Members go in reverse order, so this is freed before file closes. The bare pointer given
        // to HearDiskAnswers must not be used for that last answer.
        std::unique_ptr<std::function<void()>> heard = std::make_unique<std::function<void()>>([] {});
    };
    const auto task = StartDiskTask("A.TXT", [owned = std::make_shared<Owned>()] {
        platform::HearDiskAnswers(owned->heard.get());
        return owned->file.Open("A.TXT", platform::Access::kRead);
    });
    EXPECT_TRUE(task->HasEnded(5000));
}

TEST_F(DiskCallsTest, ASlowLineIsWaitedForWhileItAnswersAndIsNotSilent) {
    PutFile("A.TXT", "text");
    std::string text;
    const auto read = [](std::string& content) {
        // Eight rounds take 800 ms or more, but each brings an answer after about 100.
        for (int i = 0; i < 8; ++i) {
            platform::Event().Wait(100);
            platform::Exists("A.TXT");
        }
        return platform::ReadFile("A.TXT", content);
    };
    EXPECT_EQ(AskDisk("A.TXT", text, read), kSuccess);
    EXPECT_EQ(text, "text");
    // Silence counts from the last answer; counted from the start of the call it could pass 700.
    const DiskNeed need([](const std::string&, int silentMillis) { EXPECT_LT(silentMillis, 700); });
    EXPECT_EQ(AskDisk("A.TXT", text, read), kSuccess);
}

TEST_F(DiskCallsTest, AFailureIsTheFilesOwnWhileItsServerAnswers) {
    const auto fail = [](const std::string& path) {
        return CallDisk(path, [path] { return platform::File().Open(path, platform::Access::kRead); });
    };
    platform::CreateFolder("FOLDER");
    EXPECT_EQ(fail("FOLDER"), platform::SystemError(EISDIR));
    // Would be kTimedOut if the first failure had shut the file off.
    EXPECT_EQ(fail("FOLDER"), platform::SystemError(EISDIR)) << "it was asked again";

    // Nothing can be asked in such a folder, not even for what is missing.
    std::filesystem::create_symlink("AWAY", "AWAY");
    EXPECT_EQ(fail("AWAY\\A.IDX"), kTimedOut);
    // Would succeed if it were made, but the failure before keeps its file shut off.
    EXPECT_EQ(Ask("AWAY\\A.IDX"), kTimedOut);
    std::filesystem::remove("AWAY");
    // A call of an earlier test may end only now.
    EXPECT_TRUE(platform::Eventually(
        [&] { return HasDiskComeBack() && fail("AWAY\\A.IDX") == platform::kNotFound; }));
}

}  // namespace
}  // namespace terminal
