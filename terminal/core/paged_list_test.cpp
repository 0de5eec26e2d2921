#include "terminal/core/paged_list.h"

#include <gmock/gmock.h>

#include "platform/clock.h"

namespace terminal {
namespace {

using enum PageCommand;

TEST(PagedList, TurnsPagesRoundAndKeepsTheCursorWhenThePageIsTheSame) {
    const struct {
        int count, from;
        PageCommand command;
        int to;
    } cases[] = {{24, 5, kNext, 23},    {24, 23, kNext, 0}, {47, 5, kPrevious, 46}, {47, 30, kPrevious, 0},
                 {47, 30, kFirst, 0},   {47, 5, kFirst, 5}, {46, 5, kLast, 23},     {23, 5, kNext, 5},
                 {23, 5, kPrevious, 5}, {23, 5, kLast, 5},  {0, 0, kLast, 0},       {0, 0, kPrevious, 0}};
    for (const auto& [count, from, command, to] : cases) {
        PagedList list(23, count);
        list.MoveTo(from);
        EXPECT_EQ(list.TurnPage(command), to != from) << count << " from " << from;
        EXPECT_EQ(list.Position(), to) << count << " from " << from;
    }
}

TEST(PagedList, StepsRoundWithinAShortPageAndStaysInsideAListThatShrinks) {
    const std::vector entries{0, 1, 2, 3, 4};
    PagedList list(3, 5);
    list.MoveTo(3);
    EXPECT_THAT(list.CopyListPage(entries), ::testing::ElementsAre(3, 4));
    list.StepRow(Step::kBack);
    EXPECT_EQ(list.Position(), 4);
    list.StepRow(Step::kForward);
    EXPECT_EQ(list.Position(), 3);

    list.SetCount(3);
    EXPECT_EQ(list.Position(), 2);
    list.SetCount(0);
    list.StepRow(Step::kBack);
    EXPECT_EQ(list.Position(), 0);
    EXPECT_TRUE(list.CopyListPage(entries).empty());
}

TEST(IntervalTimer, GoesOnOverMidnightAndBeginsAnewWhenSwitchedOn) {
    platform::ManualClock clock{{2024, 3, 5, 23, 59, 55}};
    IntervalTimer timer;
    const std::tuple<int, bool, bool> steps[] = {
        {0, true, false},     {9999, true, false}, {1, true, true},    {9999, true, false},
        {5000, false, false}, {5000, true, false}, {10000, true, true}};
    for (const auto& [millis, isOn, isDue] : steps) {
        clock.Advance(millis);
        EXPECT_EQ(timer.TakeDueWhile(isOn, 10), isDue) << platform::TickMillis();
    }
}

TEST(SortByKey, IsStableAndPutsWhatIsNoNumberLastInBothOrders) {
    const double keys[] = {NAN, 1, -INFINITY, 1, NAN, 1e9};
    for (const auto& [order, expected] : {std::pair{SortOrder::kLargestFirst, std::vector{5, 1, 3, 2, 0, 4}},
                                          {SortOrder::kSmallestFirst, {2, 1, 3, 5, 0, 4}}}) {
        std::vector entries{0, 1, 2, 3, 4, 5};
        SortByKey(entries, order, [&](int entry) { return keys[entry]; });
        EXPECT_EQ(entries, expected);
    }
}

}  // namespace
}  // namespace terminal
