// The nine newest short-term alerts, or the big trades for a user who switched those off.
#pragma once

#include "platform/screen/picture.h"

namespace terminal {

struct Terminal;

class RecentAlertsBox {
public:
    explicit RecentAlertsBox(Terminal& terminal) : terminal_(terminal) {}

    // 182 x 179 pixels from this corner. Unless it is drawn in full, only when there is a new entry.
    void DrawRecentAlertsBox(platform::Point at, bool isFull);

private:
    Terminal& terminal_;
    // How many entries the run had brought when it was last drawn.
    size_t added_ = 0;
};

}  // namespace terminal
