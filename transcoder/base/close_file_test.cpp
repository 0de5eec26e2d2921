/*
 * Tests the ring alone and then the service with real descriptors, whose state is asked from the
 * system. Since closing happens on another thread, the tests wait for it with a limit. Stopping
 * with work left is tested by keeping that thread busy with a connection that is slow to close.
 */
#include "transcoder/base/close_file.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "platform/clock.h"
#include "platform/sockets.h"
#include "platform/test_folder.h"
#include "transcoder/base/file.h"
#include "transcoder/base/log.h"

namespace transcoder {
namespace {

using testing::HasSubstr;

// Asks about the number, not the file: once the system gives a closed number to a new file, it
// counts as open again.
bool IsOpen(int handle) { return fcntl(handle, F_GETFD) >= 0; }

int NewHandle() { return open("/dev/null", O_RDONLY | O_CLOEXEC); }

// Really sleeps, also while a test drives the clock.
bool IsClosedInTime(int handle) {
    // At most 500 waits of 10 ms, so a handle that is never closed fails the test after about five
    // seconds.
    for (int tries = 0; tries < 500 && IsOpen(handle); ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return !IsOpen(handle);
}

TEST(MLoopGroupTest, KeepsOneSlotFree) {
    MLoopGroupMt ring;
    MCloseHandleRecord record;
    // Before Create the ring has no slots, so it is full and empty at once.
    EXPECT_EQ(ring.Put(record), kLoopGroupFull);
    EXPECT_EQ(ring.Get(record), kLoopGroupEmpty);

    ASSERT_EQ(ring.Create(4), common::kSuccess);
    // Three rounds of three records carry the positions past the end of the ring, where the order
    // must hold too.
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
    // The time-out is global, so it is put back for the tests that follow.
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
    // The service took the handle. The file itself counts as closed at once, whenever the
    // descriptor follows.
    EXPECT_GT(file.Close(), 0);
    EXPECT_FALSE(file.IsOpen());
    EXPECT_TRUE(IsClosedInTime(handle));

    // The ring keeps its order, so once the last handle is closed the unknown kind before it has
    // been dealt with and was dropped, not closed.
    const int unknown = NewHandle(), last = NewHandle();
    MCloseFile::AddHandle({});
    MCloseFile::AddHandle({unknown, 2});
    MCloseFile::AddHandle({last, MCloseHandleRecord::kFolder});
    EXPECT_TRUE(IsClosedInTime(last));
    EXPECT_TRUE(IsOpen(unknown));
    close(unknown);
    EXPECT_EQ(MCloseFile::Stop(), common::kSuccess);
}

// A connection that takes a second to close, because its peer never reads what was sent.
class SlowToClose {
public:
    SlowToClose() {
        // Port 0 lets the system choose a free one; GetLocalAddress reads it back for Connect.
        platform::SocketAddress address{platform::ParseAddress("127.0.0.1"), 0};
        platform::Bind(listener_, address, true);
        platform::Listen(listener_, 1);
        platform::GetLocalAddress(listener_, address);
        platform::Connect(handle, address);
        // Without this the send loop would block on the full buffers instead of ending.
        platform::SetBlocking(handle, false);
        const std::string much(1 << 20, 'x');
        while (platform::Send(handle, common::BytesOf(much)) > 0) continue;
        // With unsent data left, close now waits up to one second for the peer.
        const linger wait{.l_onoff = 1, .l_linger = 1};
        setsockopt(handle, SOL_SOCKET, SO_LINGER, &wait, sizeof(wait));
    }
    // Leaves the connection's handle alone, because the test gives it to the service to close.
    ~SlowToClose() { platform::CloseSocket(listener_); }

    const int handle = platform::CreateSocket(platform::SocketKind::kStream);

private:
    const int listener_ = platform::CreateSocket(platform::SocketKind::kStream);
};

TEST_F(MCloseFileTest, StopReportsWhatIsLeft) {
    const SlowToClose slow;
    // Fixes the date, and with it the name of the log file read below.
    const platform::ManualClock clock({2024, 2, 29, 9, 30, 0});
    ASSERT_EQ(MCloseFile::Start(), common::kSuccess);
    MCloseFile::AddHandle({slow.handle});
    // The number is free as soon as the service has begun to close it.
    ASSERT_TRUE(IsClosedInTime(slow.handle));
    const int handles[] = {NewHandle(), NewHandle(), NewHandle()};
    // These must be queued within the second that the thread spends on the slow connection, or it
    // would close them too.
    for (const int handle : handles) MCloseFile::AddHandle({handle});
    MCloseFile::Stop();

    for (const int handle : handles) {
        EXPECT_TRUE(IsOpen(handle));
        // The service has given these up, so the test closes them itself.
        close(handle);
    }
    std::string log;
    platform::ReadFile("log\\e240229.log", log);
    EXPECT_THAT(log, HasSubstr("还有[3]个句柄待关闭,原因[0]"));
    // Stop freed the ring, and without slots nothing can be taken.
    EXPECT_EQ(MCloseFile::AddHandle({}), -1);
}

}  // namespace
}  // namespace transcoder
