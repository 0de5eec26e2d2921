#include "terminal/core/popups/popup_stack.h"

#include "terminal/core/popups/test_popup.h"

namespace terminal {
namespace {

constexpr Key kA = platform::kLeft;
constexpr Key kB = platform::kUp;
constexpr Key kC = platform::kRight;

class PopupStackTest : public PopupTest {
protected:
    // Takes one key, and gives another for it.
    class Square : public Popup {
    public:
        Square(PopupStack& stack, int left, int colour, Key takes, Key gives)
            : stack_(stack), left_(left), colour_(colour), takes_(takes), gives_(gives) {}

        Rect Area() const override { return {left_, 100, left_ + 99, 199}; }
        // What reaches beyond its area isn't shown.
        void Draw(Painter& paint) override { paint.Fill(platform::kWholePicture, colour_); }
        Key HandleKey(Key key) override {
            if (key == platform::kEsc) stack_.Close(*this);
            return key == takes_ ? gives_ : key;
        }
        void Advance() override { ++passes; }

        int passes = 0;

    private:
        PopupStack& stack_;
        const int left_;
        const int colour_;
        const Key takes_;
        const Key gives_;
    };

    int Pixel(int x) { return screen.Shown().GetPixel({x, 150}); }

    PopupStack& popups = terminal.popups;
    Square left{popups, 100, platform::kRed, kA, kB};
    Square right{popups, 150, platform::kWhite, kB, kC};
};

TEST_F(PopupStackTest, ThePageGoesOnBelowAndIsThereWhenTheyCloseInAnyOrder) {
    popups.Open(left);
    popups.Open(right);
    EXPECT_EQ((std::array{Pixel(149), Pixel(150), Pixel(249)}),
              (std::array<int, 3>{platform::kRed, platform::kWhite, platform::kWhite}));
    popups.Open(left);
    EXPECT_EQ((std::array{Pixel(199), Pixel(200)}), (std::array<int, 2>{platform::kRed, platform::kWhite}));

    DrawPage(1);
    EXPECT_EQ(Pixel(199), platform::kRed);
    popups.Close(right);
    popups.Close(right);
    EXPECT_FALSE(ShowsOnlyThePage());
    popups.Close(left);
    EXPECT_TRUE(ShowsOnlyThePage());
}

TEST_F(PopupStackTest, EachGetsWhatTheOneAboveLeaves) {
    popups.Open(left);
    popups.Open(right);
    EXPECT_EQ(Press(kA), kB);
    popups.Open(left);
    EXPECT_EQ(Press(kA), kC);
    popups.Advance();
    EXPECT_EQ(std::pair(left.passes, right.passes), std::pair(1, 0));
    EXPECT_EQ(Press(platform::kEsc), platform::kEsc);
    EXPECT_TRUE(popups.IsEmpty());
}

}  // namespace
}  // namespace terminal
