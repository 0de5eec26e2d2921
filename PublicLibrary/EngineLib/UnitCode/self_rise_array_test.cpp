/*
 * Runs the growing array through its edits, its refusals and its growth, with tiny inline areas
 * where the move to the heap matters. The checks read the contents back through CopyOut or GetAt,
 * so that a wrong shift or a lost element shows up, not just a wrong result code.
 */
#include "PublicLibrary/EngineLib/UnitCode/self_rise_array.h"

#include <gtest/gtest.h>

#include <array>

namespace engine {
namespace {

std::string TextOf(const MSelfRiseArrayBase<char>& array) {
    std::string text(array.GetCount(), ' ');
    array.CopyOut(0, text.data(), array.GetCount());
    return text;
}

TEST(SelfRiseArray, InsertsCopiesAndRemoves) {
    MSelfRiseArray<char, 4> array;
    EXPECT_EQ(array.Add("AB", 2), 0);
    EXPECT_EQ(array.Add("C", 1), 2);
    // Three elements and two more exceed the inline room of four, so this insertion also moves the
    // array to the heap.
    EXPECT_EQ(array.Insert(1, "XY", 2), 1);
    EXPECT_EQ(TextOf(array), "AXYBC");

    char copied[6] = {};
    EXPECT_EQ(array.CopyOut(2, copied, 5), 3);
    EXPECT_STREQ(copied, "YBC");
    EXPECT_EQ(array.Remove(0, 2), 2);
    EXPECT_EQ(TextOf(array), "YBC");
    EXPECT_EQ(array.Remove(1, 10), 2);
    EXPECT_EQ(TextOf(array), "Y");
}

TEST(SelfRiseArray, RefusesWhatIsOutOfRange) {
    MSelfRiseArray<char> array;
    array.Add("ABC", 3);
    char copied;
    for (const Result result : {array.Add(nullptr, 1), array.Add("X", 0), array.Insert(3, "X", 1),
                                array.Insert(-1, "X", 1), array.CopyOut(3, &copied, 1), array.Remove(3, 1)})
        EXPECT_EQ(result, kBadArgument);
    // As an unsigned count, -1 is 4294967295. The sum is made in 64 bits and can't wrap, so the
    // maximum refuses it before anything is read from the one-letter text.
    EXPECT_EQ(array.Add("X", -1), kArrayFull);
    EXPECT_THROW(array.GetAt(3), std::out_of_range);
    EXPECT_THROW(array.GetAt(-1), std::out_of_range);
    EXPECT_EQ(TextOf(array), "ABC");
}

TEST(SelfRiseArray, GrowsInStepsUpToTheLastOneBelowItsMaximum) {
    using Element = std::array<int32_t, 9>;
    MSelfRiseArray<Element> array;
    const Element* first = nullptr;
    std::vector<int32_t> movedAt;
    Element element{};
    // Each element carries its own index, which Add must return; the first failure code differs
    // from it and ends the loop.
    for (; array.Add(&element, 1) == element[0]; ++element[0])
        if (std::exchange(first, array.GetAt(0)) != array.GetAt(0)) movedAt.push_back(element[0]);

    movedAt.resize(4);
    // An element has 36 bytes, so 4096 / 36 = 113 fit inline. Index 113 needs 114 places and gets
    // 256; index 256 needs 257 and gets 512.
    EXPECT_EQ(movedAt, (std::vector{0, 113, 256, 512}));
    EXPECT_EQ(array.Add(&element, 1), Failure(0xA0000020));
    // This is 78 * 256; the next step, 20224, would exceed the maximum of 20000.
    ASSERT_EQ(array.GetCount(), 19968);
    for (int32_t i = 0; i < array.GetCount(); ++i) ASSERT_EQ(array.GetAt(i)->front(), i);

    array.Clear();
    EXPECT_EQ(array.Add(&element, 1), 0);
    EXPECT_EQ(array.GetAt(0), first);
}

TEST(SelfRiseArray, TakesItsOwnElementsWhileItGrows) {
    const std::string text = std::string(200, 'a') + "z";
    MSelfRiseArray<char, 4> array;
    array.Add(text.data(), 201);
    // The source lies in the block of 256 that this insertion outgrows (401 are needed), so that
    // block must outlive the copy.
    EXPECT_EQ(array.Insert(0, array.GetAt(1), 200), 0);
    EXPECT_EQ(TextOf(array), text.substr(1) + text);
}

}  // namespace
}  // namespace engine
