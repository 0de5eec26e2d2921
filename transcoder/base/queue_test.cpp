#include "transcoder/base/queue.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

namespace transcoder {
namespace {

using common::BytesOf;
using common::MutableBytes;
using common::MutableRecordBytes;
using common::TextOf;
using testing::EndsWith;
using testing::HasSubstr;

TEST(BaseQueueTest, WorksInACallersBlock) {
    std::vector<uint32_t> block(1024);
    char text[8];
    s_CBaseQueue queue;
    EXPECT_EQ(queue.GetErrorText(), MString());
    EXPECT_EQ(queue.GetTotalSize(), -1);
    EXPECT_EQ(queue.GetUsedPercent(), -2);

    EXPECT_EQ(queue.Create(block.data(), 2064), 0);
    EXPECT_EQ(queue.GetTotalSize(), 2064);
    EXPECT_EQ(queue.GetQueueBuffer(), block.data());
    EXPECT_EQ(queue.WriteData(BytesOf("abc")), 3);
    EXPECT_EQ(queue.PeekData(MutableRecordBytes(text)), 3);
    EXPECT_STREQ(text, "abc");
    EXPECT_EQ(queue.ReadData(MutableRecordBytes(text)), 3);
    EXPECT_EQ(queue.ReadData(MutableRecordBytes(text)), 0);

    queue.Close();
    EXPECT_EQ(queue.GetQueueBuffer(), nullptr);
    EXPECT_THAT(queue.GetErrorText().GetBuffer(), HasSubstr(" s_CBaseQueue-"));
    EXPECT_THAT(queue.GetErrorText().GetBuffer(), EndsWith(":队列已经关闭或初始化,不能操作"));
}

TEST(LocalMtxQueueTest, PassesRecordsOfUpToThreeParts) {
    s_CLocalMtxQueue queue;
    EXPECT_EQ(queue.Create(2047), -4);
    EXPECT_EQ(queue.Put(BytesOf("a"), 0), -2);
    EXPECT_THAT(queue.GetErrorText().GetBuffer(), EndsWith(":队列已经关闭或没有打开不能操作"));
    EXPECT_EQ(queue.Create(2048), 0);

    char text[3][8];
    MutableBytes parts[] = {MutableRecordBytes(text[0]), MutableRecordBytes(text[1]),
                            MutableRecordBytes(text[2])};
    EXPECT_EQ(queue.Put3(BytesOf("a"), BytesOf("bc"), BytesOf("def"), 0), 18);
    EXPECT_EQ(queue.Put2(BytesOf("gh"), BytesOf("i"), 0), 15);
    EXPECT_EQ(queue.Put(BytesOf("j"), 0), 1);
    EXPECT_EQ(queue.Get3(parts[0], parts[1], parts[2], 0), 6);
    EXPECT_EQ(TextOf(parts[0]), "a");
    EXPECT_EQ(TextOf(parts[1]), "bc");
    EXPECT_EQ(TextOf(parts[2]), "def");
    parts[0] = MutableRecordBytes(text[0]);
    EXPECT_EQ(queue.Get2(parts[0], parts[1], 0), 3);
    EXPECT_EQ(TextOf(parts[0]), "gh");
    EXPECT_EQ(TextOf(parts[1]), "i");
    EXPECT_EQ(queue.Get(MutableRecordBytes(text[0]), 0), 1);
    EXPECT_FALSE(queue.HasData());
}

}  // namespace
}  // namespace transcoder
