// Where the parts of a trend picture stand, and what it shows besides prices and volumes.
#pragma once

#include "platform/screen/picture.h"

namespace terminal {

enum class TrendKind {
    kPlain = 1,
    // Of an index, with the leading line and the breadth bars.
    kLeading,
    // From here on a picture has a third area. The first two are for indexes, the next for all, and the last
    // three for securities that are no index.
    kAdvanceDecline,
    kBreadth,
    kPower,
    kVolumeRatio,
    kBrokerGrid,
    kOpenInterest,
};

struct TrendLayout {
    // No rows, no area.
    struct Rows {
        int height = 0;
        int count = 0;
        constexpr int Span() const { return height * count; }
        bool operator==(const Rows&) const = default;
    };

    // A label of the scale begins so far above its line.
    static constexpr int kLabelRise = 7;

    constexpr int PriceBottom() const { return frame.top + priceRows.Span(); }
    constexpr int PercentLabelsBottom() const { return PriceBottom() - kLabelRise + 15; }
    constexpr int LabelsLeft() const { return frame.left - 59; }
    // Of the margin on the right.
    constexpr int MarginLeft() const { return frame.right + 2; }
    constexpr int MarginRight() const { return frame.right + (isBesideLevel2 ? 50 : 56); }
    // The same picture at another place.
    constexpr TrendLayout MovedBy(platform::Point by) const {
        TrendLayout moved = *this;
        moved.frame = {frame.left + by.x, frame.top + by.y, frame.right + by.x, frame.bottom + by.y};
        moved.referenceY += by.y;
        moved.volumeBottom += by.y;
        moved.thirdTop += by.y;
        return moved;
    }

    TrendKind kind = TrendKind::kPlain;
    platform::Rect frame;
    // In the middle of the price area.
    int referenceY = 0;
    Rows priceRows;
    int volumeBottom = 0;
    Rows volumeRows;
    int thirdTop = 0;
    Rows thirdRows = {};
    // Under the picture and to its right.
    bool hasTimeLabels = true;
    bool hasPercentLabels = true;
    // The Level-2 panels come closer than the others.
    bool isBesideLevel2 = false;

    bool operator==(const TrendLayout&) const = default;
};

// Which days a picture shows.
struct TrendDays {
    static constexpr int kMostEarlier = 4;

    // Drawn in front of the last one.
    int earlier = 0;
    // Of the last day shown: 0 is today, 1 the newest stored day.
    int offset = 0;

    bool operator==(const TrendDays&) const = default;
};

}  // namespace terminal
