/*
 * Fills the smallest queue until a push finds no room, then checks the log, the space that was
 * made and what is left to pop.
 */
#include "transcoder/drivers/receive_queue.h"

#include <gmock/gmock.h>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

TEST(ReceiveQueue, LosesTheOldestPushesWhenItIsFull) {
    const platform::TestFolder folder;
    const TestLogs logs;
    ReceiveQueue queue("上海Level1", 0xB1000004, 64);
    std::vector<uint8_t> data(common::kFrameBufferSize + 1);
    // One byte more than the buffer holds is refused before the queue is touched.
    EXPECT_FALSE(queue.EnqueueFrame({}, data));
    data.pop_back();

    const PushHead head{.frameClass = 2, .dataKind = 50, .market = 3, .isPacked = true};
    // The first byte numbers the pushes from 1, so that a popped one tells its age.
    int count = 0;
    while (data[0] = static_cast<uint8_t>(++count), queue.EnqueueFrame(head, data)) ASSERT_LT(count, 9);
    EXPECT_LE(queue.GetUsedPercent(), 80);
    EXPECT_THAT(logs.Errors(),
                testing::HasSubstr("[上海Level1]接收队列写入发生错误,代码[-8],信息:[空间不够]"));
    EXPECT_TRUE(queue.EnqueueFrame(head, data));

    PushHead popped{};
    common::Bytes frame;
    ASSERT_TRUE(queue.PopFrame(popped, frame));
    EXPECT_TRUE(popped.dataKind == 50 && popped.market == 3 && popped.isPacked);
    EXPECT_EQ(frame.size(), common::kFrameBufferSize);
    // Number 1 was the oldest, so it had to go.
    EXPECT_GT(frame[0], 1);
    queue.Clear();
    EXPECT_FALSE(queue.PopFrame(popped, frame));
}

}  // namespace
}  // namespace transcoder
