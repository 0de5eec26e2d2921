#include "PublicLibrary/EngineLib/UnitCode/loop_buffer.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

TEST(Loopbuf, HoldsOneElementLessThanItsCapacity) {
    MLoopbuf<uint16_t> ring;
    const uint16_t pair[] = {1, 2};
    uint16_t out[4] = {};
    EXPECT_EQ(ring.Alloc(0), kBadArgument);
    EXPECT_EQ(ring.Put(pair), kNotInitialised);
    ASSERT_EQ(ring.Alloc(4), kSuccess);
    EXPECT_EQ(ring.Get(out), kLoopbufEmpty);
    EXPECT_EQ(ring.Put(pair), 2);
    EXPECT_EQ(ring.Put(pair), kLoopbufFull);
    EXPECT_EQ(ring.Get({out, 1}), 1);
    EXPECT_EQ(ring.Put(pair), 2);
    EXPECT_EQ(ring.Get(out), 3);
    EXPECT_THAT(out, testing::ElementsAre(2, 1, 2, 0));
    ring.Free();
    EXPECT_EQ(ring.Get(out), kNotInitialised);
}

}  // namespace
}  // namespace engine
