#include "transcoder/base/containers.h"

#include <gtest/gtest.h>

#include <string>

namespace transcoder {
namespace {

using common::BytesOf;
using common::MutableBytesOf;

std::string TextOf(const MList<char>& list) {
    std::string text;
    for (int i = 0; i < list.GetCount(); ++i) text += *list.GetAt(i);
    return text;
}

TEST(ListTest, KeepsItemsInOrder) {
    MList<char> list;
    EXPECT_EQ(list.Add(std::make_unique<char>('a')), 0);
    EXPECT_EQ(list.Add(std::make_unique<char>('b')), 1);
    EXPECT_EQ(list.MoveHeadToTail(), nullptr);
    EXPECT_EQ(list.Add(std::make_unique<char>('c')), 2);
    EXPECT_EQ(*list.MoveHeadToTail(), 'a');
    EXPECT_EQ(TextOf(list), "bca");

    EXPECT_EQ(list.GetAt(-1), nullptr);
    EXPECT_EQ(list.GetAt(3), nullptr);
    EXPECT_EQ(list.RemoveAt(3), nullptr);
    EXPECT_EQ(*list.RemoveAt(1), 'c');
    EXPECT_EQ(TextOf(list), "ba");
    EXPECT_EQ(list.RemoveAll().size(), 2);
    EXPECT_EQ(list.GetCount(), 0);
}

template <class Pool>
class ResourceRecordTest : public testing::Test {};
using Pools = testing::Types<MResourceRecordSt, MResourceRecordMt>;
TYPED_TEST_SUITE(ResourceRecordTest, Pools);

TYPED_TEST(ResourceRecordTest, HandsOutNumbersInTurn) {
    TypeParam pool;
    EXPECT_EQ(pool.Get(), kResourceNone);
    EXPECT_EQ(pool.Create(3), 1);
    EXPECT_EQ(pool.Put(0), kResourceFull);
    for (int number = 0; number < 3; ++number) EXPECT_EQ(pool.Get(), number);
    EXPECT_EQ(pool.Get(), kResourceNone);
    EXPECT_EQ(pool.Put(1), 1);
    EXPECT_EQ(pool.Put(0), 1);
    EXPECT_EQ(pool.Get(), 1);
    EXPECT_EQ(pool.Get(), 0);

    EXPECT_EQ(pool.Create(0xFFFF), 1);
    EXPECT_EQ(pool.Get(), 0);
    pool.Free();
    EXPECT_EQ(pool.Get(), kResourceNone);
}

template <class Ring>
class CharLoopGroupTest : public testing::Test {};
using Rings = testing::Types<MCharLoopGroupSt, MCharLoopGroupMt>;
TYPED_TEST_SUITE(CharLoopGroupTest, Rings);

TYPED_TEST(CharLoopGroupTest, TakesRunsOfBytesWhole) {
    TypeParam ring;
    char text[8] = "";
    EXPECT_EQ(ring.Put(BytesOf("a")), kCharLoopFull);
    EXPECT_EQ(ring.Create(8), 1);
    EXPECT_EQ(ring.Put(BytesOf("abcdefg")), 7);
    EXPECT_EQ(ring.Put(BytesOf("h")), kCharLoopFull);
    EXPECT_EQ(ring.Get(MutableBytesOf(text, 3)), 3);
    EXPECT_EQ(ring.Put(BytesOf("hijk")), kCharLoopFull);
    EXPECT_EQ(ring.Put(BytesOf("hij")), 3);
    EXPECT_EQ(ring.Get(MutableBytesOf(text, 8)), 7);
    EXPECT_EQ(std::string(text, 7), "defghij");
    EXPECT_EQ(ring.Get(MutableBytesOf(text, 8)), 0);

    EXPECT_EQ(ring.Put(BytesOf("k")), 1);
    EXPECT_FALSE(ring.IsEmpty());
    ring.Clear();
    EXPECT_TRUE(ring.IsEmpty());
}

}  // namespace
}  // namespace transcoder
