// What stands in the right margin of a trend picture, below the percent labels: which days it shows, hints at
// keys, the security's status and the overlaid index. The provider's strip takes the place of the first two.
#pragma once

#include "terminal/quotes/trend/trend_series.h"

namespace terminal {

class TrendNotes {
public:
    struct Subject {
        const TrendLayout& layout;
        const TrendSeries& series;
        std::optional<StockRef> overlay;
        bool hasMarks = false;
        bool showsArticle = false;
    };

    explicit TrendNotes(Terminal& terminal) : terminal_(terminal) {}

    // The strip is read and drawn only when all is drawn anew; else it is left standing.
    void Draw(const Subject& subject, bool anew);

private:
    Terminal& terminal_;
    bool showsStrip_ = false;
};

}  // namespace terminal
