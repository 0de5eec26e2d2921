#include "platform/screen/screen.h"

#include <gtest/gtest.h>

#include "platform/screen/test_screen.h"

namespace platform {
namespace {

TEST(ScreenTest, LayersLieOverThePictureWhichIsDrawnOn) {
    TestScreen screen;
    Picture lower;
    Picture upper;
    lower.Fill(kWholePicture, kRed);
    upper.Fill(kWholePicture, kBlue);
    const auto row = [&] {
        std::string pixels;
        for (int x = 0; x < 6; ++x) pixels += std::to_string(screen.Shown().GetPixel({x, 0}));
        return pixels;
    };
    screen.SetLayers({{{1, 0, 3, 0}, &lower}, {{3, 0, 700, 0}, &upper}});
    EXPECT_EQ(row(), "044111");
    screen.Shown().TakeChanged();
    EXPECT_FALSE(screen.Shown().TakeChanged());

    screen.GetPicture().Fill({0, 0, 2, 0}, kGreen);
    lower.Fill({2, 0, 5, 0}, kCyan);
    EXPECT_EQ(row(), "243111");
    EXPECT_EQ(screen.Shown().TakeChanged(), (Rect{0, 0, 3, 0}));

    screen.SetLayers({{{1, 0, 3, 0}, &lower}});
    EXPECT_EQ(row(), "243300");
    screen.SetLayers({});
    EXPECT_EQ(row(), "222000");
}

}  // namespace
}  // namespace platform
