#include "terminal/charts/drawn_lines.h"

#include <gmock/gmock.h>

namespace terminal {
namespace {

using enum DrawnKind;
using platform::Point;
using platform::Rect;

constexpr Rect kDrawnArea{68, 30, 452, 239};

TEST(DrawnLines, EndOnTheBorder) {
    const std::tuple<Point, Point, Point, Point> cases[] = {
        {{100, 100}, {200, 100}, {68, 100}, {452, 100}},
        {{100, 100}, {100, 100}, {68, 100}, {452, 100}},
        {{100, 100}, {100, 90}, {100, 30}, {100, 239}},
        // Nearly from corner to corner.
        {{69, 31}, {451, 238}, {68, 31}, {452, 238}},
        {{451, 238}, {69, 31}, {68, 31}, {452, 238}},
        {{200, 130}, {210, 150}, {150, 30}, {254, 239}},
        {{200, 130}, {210, 110}, {146, 239}, {250, 30}},
        {{100, 100}, {400, 90}, {68, 101}, {452, 89}},
    };
    for (const auto& [first, second, left, right] : cases) {
        const auto ends = EndsOf({kLine, first, second}, kDrawnArea);
        EXPECT_TRUE(ends == std::pair(left, right))
            << first.x << "," << first.y << " to " << second.x << "," << second.y << ": " << ends.first.x
            << "," << ends.first.y << " to " << ends.second.x << "," << ends.second.y;
    }
}

TEST(DrawnLines, ParallelsGoTheWayOfTheLastObject) {
    const std::vector<DrawnObject> objects = {{kLine, {100, 100}, {200, 100}},
                                              {kLine, {100, 100}, {110, 120}}};
    const DrawnObject parallel = ParallelTo(objects, {70, 31});
    EXPECT_EQ(EndsOf(parallel, kDrawnArea), std::pair(Point(70, 30), Point(174, 239)));
    // Also when the last object is a parallel itself, right at the border.
    EXPECT_EQ(ParallelTo({parallel}, {100, 100}), DrawnObject(kParallel, {100, 100}, {110, 120}));
    EXPECT_EQ(EndsOf(ParallelTo({}, {70, 31}), kDrawnArea), std::pair(Point(68, 31), Point(452, 31)));
}

TEST(DrawnLines, LevelsDivideTheHeightBetweenTwoPoints) {
    using testing::ElementsAre;
    EXPECT_THAT(LevelsOf({kPercentLevels, {90, 40}, {80, 139}}),
                ElementsAre(40, 52, 64, 77, 89, 101, 114, 126, 139, 73, 106));
    EXPECT_THAT(LevelsOf({kGoldenLevels, {90, 139}, {80, 39}}), ElementsAre(139, 89, 39, 101, 78));
    EXPECT_THAT(LevelsOf({kGoldenLevels, {90, 50}, {80, 50}}), testing::Each(50));
}

}  // namespace
}  // namespace terminal
