#include "platform/input_lines.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>

namespace platform {
namespace {

bool TakesWholeLines() {
    int ends[2];
    if (pipe(ends) != 0 || dup2(ends[0], STDIN_FILENO) < 0) return false;
    InputLines input;
    std::string taken;
    for (const char* part : {"pri", "nt\r\nver\n\nla", "st", ""}) {
        if (write(ends[1], part, strlen(part)) < 0) return false;
        if (*part == '\0') close(ends[1]);
        while (const auto line = input.Take()) taken += "[" + *line + "]";
        taken += ".";
    }
    return taken == ".[print][ver][]..[last].";
}

bool HasNoLinesWhenClosed() {
    close(STDIN_FILENO);
    InputLines input;
    int ends[2];
    return pipe(ends) == 0 && ends[0] != STDIN_FILENO && !input.Take() && !input.Take();
}

TEST(InputLinesDeathTest, GivesWholeLinesAndTheRestAtTheEnd) {
    EXPECT_EXIT(_exit(TakesWholeLines() ? 0 : 1), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(_exit(HasNoLinesWhenClosed() ? 0 : 1), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace platform
