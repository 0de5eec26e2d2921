// The news about a security, on the minutes of the last day of its trend picture.
#pragma once

#include <map>

#include "common/datatree/message_index.h"
#include "terminal/quotes/trend/trend_scale.h"

namespace terminal {

class TrendMarks {
public:
    // Reads them anew; what there was stays when that fails. A minute gets the first mark that came since the
    // minute before; those of the early morning go to the open, and those behind the close nowhere.
    void CountInfoMarks(const Terminal& terminal, const TrendSeries& series);

    // Of whatever day.
    bool HasAny() const { return hasAny_; }
    // Null without one. Valid until they are read anew.
    const common::MessageIndexItem* At(int point) const;
    void DrawInfoMarkDiamonds(Painter& paint, const TrendScale& scale) const;

private:
    bool hasAny_ = false;
    std::map<int, common::MessageIndexItem> byPoint_;
};

}  // namespace terminal
