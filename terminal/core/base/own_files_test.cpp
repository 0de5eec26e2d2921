/*
 * Puts real files into a root folder made for the test and disturbs their saving in several ways:
 * a lock held by another handle, a slow sync, a size limit of zero, a folder renamed away, and
 * changes that answer with errors. Save's own answer comes first in the checks. What the saving
 * thread does later can't be timed, so Eventually polls HasNews or IsSaving for it. The file on
 * the disk then shows how often a change was made.
 */
#include "terminal/core/base/own_files.h"

#include <gmock/gmock.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>

#include "platform/test_reports.h"
#include "platform/test_size_limit.h"
#include "platform/test_wait.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/test_root.h"

namespace {

// How long the disk takes to sync a file.
std::atomic<int> syncMillis = 0;

}  // namespace

// In place of the system's.
extern "C" int fdatasync(int file) {
    // Atomic, since the writing thread reads the delay while the test sets it. 1000 ms become
    // 1,000,000 microseconds.
    usleep(1000 * syncMillis);
    // Calls the kernel directly: the name fdatasync would lead back into this function.
    return static_cast<int>(syscall(SYS_fdatasync, file));
}

namespace terminal {
namespace {

using platform::Eventually;
using Saving = OwnFiles::Saving;

class OwnFilesTest : public testing::Test {
protected:
    // The user's folder has to be there first, or the files would count as away and nothing would
    // be written.
    OwnFilesTest() { platform::CreateFolders(OwnUserPath(user, "")); }

    // Shows each time that it is made.
    Saving Append(OwnFiles& files, char sign) {
        // The sign is copied, because a waiting change outlives this call. A change made twice
        // would leave "AA".
        return files.Save(user, path, [sign](OwnFile& file) {
            file.content += sign;
            return platform::kSuccess;
        });
    }

    const TestRoot root;
    platform::TestReports reports;
    const User user{.mode = LoginMode::kNetNode, .name = "NODE", .hasFolder = true};
    const std::string path = OwnUserPath(user, "FILE");
};

// While the other handle holds the lock, no write can end, so both changes outlast the patience of
// 20 ms. Content shows them at once, but they are news only when the file has them.
TEST_F(OwnFilesTest, AWriteThatEndsLateIsMadeOnceAndTold) {
    OwnFiles files(20);
    platform::File other;
    other.Create(OwnUserPath(user, "RUKD.LCK"));
    other.LockRange(0, 1);
    EXPECT_EQ(Append(files, 'A'), Saving::kWaits);
    EXPECT_EQ(Append(files, 'B'), Saving::kWaits);
    EXPECT_EQ(files.Content(user, path), "AB");
    EXPECT_FALSE(platform::Exists(path));
    EXPECT_FALSE(files.HasNews(user, path));
    // Closing lets go of the lock, and the thread goes on by itself.
    other.Close();
    EXPECT_TRUE(Eventually([&] { return files.HasNews(user, path); }));
    EXPECT_EQ(ReadWhole(path), "AB");
    EXPECT_FALSE(files.HasUnsaved(user, path));
}

// The sync takes 1000 ms, longer than the default patience of 800 ms, and Save still has to wait
// for it.
TEST_F(OwnFilesTest, AWriteOnABusyDiskIsWaitedFor) {
    OwnFiles files;
    syncMillis = 1000;
    EXPECT_EQ(Append(files, 'A'), Saving::kDone);
    syncMillis = 0;
}

// The change takes 4 times 200 ms, which is more than the patience of 500 ms. But it asks the disk
// after each 200 ms, so no silence lasts that long.
TEST_F(OwnFilesTest, AServerThatGoesOnAnsweringIsWaitedFor) {
    OwnFiles files(500);
    const auto change = [](OwnFile& file) {
        for (int i = 0; i < 4; ++i) {
            usleep(200'000);
            platform::Exists(".");
        }
        file.content = "A";
        return platform::kSuccess;
    };
    EXPECT_EQ(files.Save(user, path, change), Saving::kDone);
}

TEST_F(OwnFilesTest, WhatTheServerHasTakenIsNotMadeAgainThoughItsAnswerWasLost) {
    OwnFiles files;
    {
        const platform::FileSizeLimit fullDisk(0);
        EXPECT_EQ(Append(files, 'A'), Saving::kWaits);
    }
    // Stands for a write that arrived although it was reported as failed. If 'A' were made again
    // on this content, the file would end as "AAB".
    PutFile(path, "A");
    EXPECT_EQ(Append(files, 'B'), Saving::kDone);
    EXPECT_EQ(ReadWhole(path), "AB");
}

TEST_F(OwnFilesTest, TheLastChanceEndsWithTheServersAnswer) {
    OwnFiles files;
    // The real spelling is needed, since std::filesystem takes the backslashes of UserPath for
    // parts of a name here.
    const std::string folder = platform::Path(UserPath(user, "")).Real();
    std::filesystem::rename(folder, "AWAY");
    EXPECT_EQ(Append(files, 'A'), Saving::kWaits);
    files.SaveNow();
    EXPECT_TRUE(files.IsSaving(100)) << "it may come back";

    // The limit comes before the folder does. The other way round, the thread could save the
    // change in between, and no refusal would be seen.
    const platform::FileSizeLimit fullDisk(0);
    std::filesystem::rename("AWAY", folder);
    files.SaveNow();
    EXPECT_TRUE(Eventually([&] { return !files.IsSaving(0); }));
    EXPECT_TRUE(files.HasUnsaved(user, path));
}

// The first try begins before SaveNow and fails after it. That failure must not count as the last
// chance: only the second try, begun later, decides.
TEST_F(OwnFilesTest, TheLastChanceIsATryThatBeginsThen) {
    // Declared before the keeper, so that they outlive it: the waiting change refers to them.
    std::atomic<int> tries = 0;
    std::atomic<bool> isEnding = false;
    OwnFiles files(20);
    const auto change = [&](OwnFile& file) {
        const bool isFirst = ++tries == 1;
        while (!isEnding) usleep(1000);
        file.content = "A";
        return isFirst ? platform::SystemError(EIO) : platform::kSuccess;
    };
    EXPECT_EQ(files.Save(user, path, change), Saving::kWaits);
    EXPECT_TRUE(Eventually([&] { return tries == 1; }));
    files.SaveNow();
    isEnding = true;
    EXPECT_TRUE(Eventually([&] { return !files.IsSaving(0); }));
    EXPECT_EQ(ReadWhole(path), "A");
}

// Only the first try fails, and nobody calls SaveNow: the thread has to try again by itself.
TEST_F(OwnFilesTest, WhatAServerHasStumbledOverIsSavedSoon) {
    std::atomic<int> tries = 0;
    const auto change = [&](OwnFile& file) {
        file.content = "A";
        return ++tries == 1 ? platform::SystemError(EHOSTDOWN) : platform::kSuccess;
    };
    OwnFiles files;
    EXPECT_EQ(files.Save(user, path, change), Saving::kWaits);
    EXPECT_TRUE(Eventually([&] { return !files.IsSaving(0); }));
    EXPECT_EQ(ReadWhole(path), "A");
}

TEST_F(OwnFilesTest, EachChangeIsToldWhatItsOwnFileHasFailedBy) {
    OwnFiles files;
    // "Z" still waits with its own error when "A" fails with another. The names run against the
    // order of saving, so a report that took the first file by name would show.
    for (const auto& [name, failure] : {std::pair{"Z", ENOSPC}, {"A", EFBIG}}) {
        const auto refuse = [failure = failure](OwnFile&) { return platform::SystemError(failure); };
        EXPECT_EQ(files.Save(user, OwnUserPath(user, name), refuse), Saving::kWaits);
        EXPECT_THAT(reports.Take(), testing::HasSubstr(platform::ErrorText(platform::SystemError(failure))));
    }
}

TEST_F(OwnFilesTest, AFolderThatCannotBeMadeIsNotAwaited) {
    const User homeless{.mode = LoginMode::kRegistered, .name = "OTHER", .folder = kRegisteredUsersFolder};
    // A plain file stands where the folder of users would be. Making the user's folder is thus
    // refused, which is an answer, unlike a folder that is away.
    PutFile(RootPath("USER1"), "in its place");
    OwnFiles files;
    const auto change = [](OwnFile& file) {
        file.content = "A";
        return platform::kSuccess;
    };
    EXPECT_EQ(files.Save(homeless, OwnUserPath(homeless, "FILE"), change), Saving::kWaits);
    files.SaveNow();
    EXPECT_TRUE(Eventually([&] { return !files.IsSaving(0); }));
}

}  // namespace
}  // namespace terminal
