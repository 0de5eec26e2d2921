#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

using ::testing::HasSubstr;
using ::testing::StartsWith;

constexpr StockRef kShanghaiFirst{kShanghai, 0, 0};
constexpr StockRef kShanghaiSecond{kShanghai, 0, 1};
constexpr StockRef kShenzhenFirst{kShenzhen, 0, 0};
constexpr StockRef kHongKongFirst{kHongKong, 0, 0};

class BottomLineTest : public TerminalTest {
protected:
    void Start(std::vector<BottomIndex> indexes) {
        terminal.configuration.bottomIndexes = std::move(indexes);
        line.DrawMarqueeFrame();
        line.ScrollMarquee();
    }
    void Receive(StockRef index, int points) {
        Quote& quote = *tables.ChangeQuote(index);
        quote.last = points * 1000;
        quote.amount = 12'300'000;
        quote.record.index.members.count = 10;
        quote.changed = kAllChanged;
    }
    void PassAfter(int millis) {
        clock.Advance(millis);
        line.ScrollMarquee();
    }
    std::string Cell(int number) { return screen.Text({213 * number, 444, 212 + 213 * number, 460}); }
    std::string ShanghaiMarks() { return screen.Text({310, 471, 378, 478}); }

    BottomLine& line = terminal.bottomLine;
};

TEST_F(BottomLineTest, AChangeOfAFirstIndexReachesItsCellItsBarAndThePage) {
    Start({{"沪", kShanghaiFirst}, {"综", kShanghaiFirst}});
    Receive(kShanghaiFirst, 3456);
    PassAfter(25);
    for (const int cell : {0, 1})
        EXPECT_THAT(Cell(cell), AllOf(HasSubstr("3456"), HasSubstr("3446"), HasSubstr("12.3亿")));
    EXPECT_EQ(ShanghaiMarks(), "=");
    EXPECT_TRUE(tables.HasChange(kShanghaiFirst, kWindowChange));
}

TEST_F(BottomLineTest, DrawsNothingWhileNothingChanges) {
    MakeMarket(tables, kHongKong, {{"指数", {"HSI"}}});
    Start({{"沪", kShanghaiSecond}, {"港", kHongKongFirst}});
    for (const StockRef index : {kShanghaiFirst, kShanghaiSecond, kHongKongFirst}) Receive(index, 20);
    PassAfter(25);

    terminal.paint.Fill(platform::kWholePicture, platform::kBrown);
    PassAfter(100'000);
    const auto pixels = screen.GetPicture().Save(platform::kWholePicture).pixels;
    EXPECT_EQ(std::ranges::count(pixels, platform::kBrown), std::ssize(pixels));
}

TEST_F(BottomLineTest, TurnsThroughThePairsAndLeavesOutAMarketThatIsOff) {
    Receive(kShanghaiFirst, 3456);
    Receive(kShenzhenFirst, 9876);
    Receive(kShanghaiSecond, 2345);
    Start({{"沪", kShanghaiFirst}, {"深", kShenzhenFirst}, {"五", kShanghaiSecond}, {"港", kHongKongFirst}});
    PassAfter(4999);
    EXPECT_THAT(Cell(0), StartsWith("沪"));
    PassAfter(1);
    EXPECT_THAT(Cell(0), AllOf(StartsWith("五"), HasSubstr("2345")));
    EXPECT_EQ(Cell(1), "");
    PassAfter(5000);
    EXPECT_THAT(Cell(1), AllOf(StartsWith("深"), HasSubstr("9876")));
    // Showing an index again is no change of it.
    EXPECT_EQ(ShanghaiMarks(), "");

    Start({{"沪", kShanghaiFirst}, {"深", kShenzhenFirst}, {"五", kShanghaiSecond}});
    PassAfter(5000);
    EXPECT_THAT(Cell(0), StartsWith("五")) << "also without another beside it";

    config.displaySwitchSeconds = 0;
    PassAfter(5000);
    EXPECT_THAT(Cell(0), StartsWith("沪"));
}

TEST_F(BottomLineTest, ComesBackWholeAfterANewFrame) {
    Start({{"沪", kShanghaiFirst}, {"深", kShenzhenFirst}});
    Receive(kShanghaiFirst, 3456);
    PassAfter(25);
    const auto before = screen.GetPicture().Save(platform::kWholePicture).pixels;
    line.DrawMarqueeFrame();
    PassAfter(25);
    terminal.paint.ClearWorkArea();
    EXPECT_TRUE(screen.GetPicture().Save(platform::kWholePicture).pixels == before);
}

TEST_F(BottomLineTest, ANewFrameHasTheTimeOnItsOwnGround) {
    config.colours[static_cast<int>(Colour::kBackground)] = platform::kBlue;
    line.DrawMarqueeFrame();
    EXPECT_EQ(screen.GetPicture().GetPixel({600, 470}), platform::kBlue);
    line.ShowTime(601);
    line.DrawMarqueeFrame();
    EXPECT_EQ(screen.Text({586, 463, 625, 478}), "10:01");
}

TEST_F(BottomLineTest, SaysAsLongAsThereIsNoLevel2ToWhoWantsIt) {
    const auto note = [&](bool isAway) {
        session.isLevel2Away = isAway;
        PassAfter(25);
        return screen.Text({449, 462, 518, 478});
    };
    line.DrawMarqueeFrame();
    for (const DisplayFormat format : {DisplayFormat::kLevel2, DisplayFormat::kLevel1}) {
        session.switches.displayFormat = format;
        EXPECT_EQ(note(false), "");
        EXPECT_EQ(note(true), format == DisplayFormat::kLevel1 ? "" : "无L2行情");
        line.DrawMarqueeFrame();
        EXPECT_EQ(note(true), format == DisplayFormat::kLevel1 ? "" : "无L2行情");
    }
}

TEST_F(BottomLineTest, ShowsHintsByNumberWithinTheirField) {
    const std::string tooLong = std::string(32, 'x') + "长";
    PutFile(OwnConfigPath("HINTS.TXT"), "第一条 second\r\n\r\n" + tooLong);
    const std::pair<int, std::string> cases[] = {
        {1, "second"}, {0, "第一条"}, {3, ""}, {2, std::string(32, 'x')}, {24, ""}, {25, ""}, {-1, ""}};
    for (const auto& [number, text] : cases) {
        line.ShowHint(number);
        EXPECT_EQ(screen.Text(), text) << number;
        platform::DeleteFile(OwnConfigPath("HINTS.TXT"));
    }
}

}  // namespace
}  // namespace terminal
