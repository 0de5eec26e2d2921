#include "transcoder/base/close_file.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "platform/clock.h"
#include "platform/test_folder.h"
#include "transcoder/base/file.h"
#include "transcoder/base/log.h"

namespace transcoder {
namespace {

using testing::HasSubstr;

bool IsOpen(int handle) { return fcntl(handle, F_GETFD) >= 0; }

int NewHandle() { return open("/dev/null", O_RDONLY | O_CLOEXEC); }

bool IsClosedInTime(int handle) {
    for (int tries = 0; tries < 500 && IsOpen(handle); ++tries) platform::SleepReal(10);
    return !IsOpen(handle);
}

TEST(MLoopGroupTest, KeepsOneSlotFree) {
    MLoopGroupMt ring;
    MCloseHandleRecord record;
    EXPECT_EQ(ring.Put(record), kLoopGroupFull);
    EXPECT_EQ(ring.Get(record), kLoopGroupEmpty);

    ASSERT_EQ(ring.Create(4), common::kSuccess);
    for (int round = 0; round < 3; ++round) {
        for (int handle = 1; handle <= 3; ++handle) EXPECT_EQ(ring.Put({handle}), common::kSuccess);
        EXPECT_EQ(ring.Put({4}), kLoopGroupFull);
        EXPECT_EQ(ring.GetCount(), 3);
        for (int handle = 1; handle <= 3; ++handle) {
            EXPECT_EQ(ring.Get(record), common::kSuccess);
            EXPECT_EQ(record.handle, handle);
        }
        EXPECT_EQ(ring.Get(record), kLoopGroupEmpty);
    }
}

class MCloseFileTest : public testing::Test {
 protected:
    MCloseFileTest() { CreateLogDirectory(); }
    ~MCloseFileTest() override { g_nRWTimeOut = 0; }

    const platform::TestFolder folder_;
};

TEST_F(MCloseFileTest, ClosesWhatFilesHandOver) {
    g_nRWTimeOut = 5;
    MFile file;
    ASSERT_EQ(file.Create("a"), common::kSuccess);
    int handle = file.GetHandle();
    EXPECT_EQ(file.Close(), common::kSuccess);
    EXPECT_FALSE(IsOpen(handle)) << "without the service a file is closed at once";

    ASSERT_EQ(MCloseFile::Start(), common::kSuccess);
    ASSERT_EQ(file.Open("a", kFileRead), common::kSuccess);
    handle = file.GetHandle();
    EXPECT_GT(file.Close(), 0);
    EXPECT_FALSE(file.IsOpen());
    EXPECT_TRUE(IsClosedInTime(handle));

    const int unknown = NewHandle(), last = NewHandle();
    MCloseFile::AddHandle({});
    MCloseFile::AddHandle({unknown, 2});
    MCloseFile::AddHandle({last, MCloseHandleRecord::kFolder});
    EXPECT_TRUE(IsClosedInTime(last));
    EXPECT_TRUE(IsOpen(unknown));
    close(unknown);
    EXPECT_EQ(MCloseFile::Stop(), common::kSuccess);
}

TEST_F(MCloseFileTest, StopReportsWhatIsLeft) {
    const platform::ManualClock clock({2024, 2, 29, 9, 30, 0});
    ASSERT_EQ(MCloseFile::Start(), common::kSuccess);
    // Asleep by then, as a rule, and woken only by the stop.
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    const int handles[] = {NewHandle(), NewHandle(), NewHandle()};
    for (const int handle : handles) MCloseFile::AddHandle({handle});
    MCloseFile::Stop();

    int left = 0;
    for (const int handle : handles) {
        if (IsOpen(handle)) ++left, close(handle);
    }
    std::string log;
    platform::ReadFile("log\\e240229.log", log);
    EXPECT_THAT(log, HasSubstr(left ? common::Format("还有[%d]个句柄待关闭,原因[0]", left) : ""));
    EXPECT_EQ(MCloseFile::AddHandle({}), -1);
}

}  // namespace
}  // namespace transcoder
