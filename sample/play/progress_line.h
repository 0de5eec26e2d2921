// What the run says on the console: lines that stay, and below them one that tells how the day stands. Into a
// file or a pipe that one goes only with each new phase and each half hour.
#pragma once

#include <string>

#include "sample/day/made_day.h"

namespace sample {

class ProgressLine {
public:
    void Say(const std::string& text);
    // At this second of the day.
    void Show(const MadeDay& day, int second);

private:
    // What the last line was shown for.
    std::pair<int, Phase> shown_{-1, Phase::kBeforeCall};
};

}  // namespace sample
