#include "terminal/quotes/trend/list_cursor.h"

#include <gtest/gtest.h>

namespace terminal {
namespace {

TEST(ListCursor, Moves) {
    using enum CursorCommand;
    const struct {
        int from;
        CursorCommand command;
        int to;
    } cases[] = {
        {5, kHide, -1},   {5, kToggle, -1}, {-1, kToggle, 9},  {5, kFirst, 2},
        {-1, kLast, 9},   {5, kBack, 4},    {2, kBack, 2},     {-1, kBack, 9},
        {5, kForward, 6}, {9, kForward, 9}, {-1, kForward, 2}, {5, kNone, 5},
    };
    for (const auto& [from, command, to] : cases) {
        ListCursor cursor{.position = from, .first = 2, .last = 9};
        MoveListCursor(cursor, command);
        EXPECT_EQ(cursor.position, to) << from << ", command " << static_cast<int>(command);
    }
}

}  // namespace
}  // namespace terminal
