#include "terminal/core/menus/stock_picker.h"

#include "terminal/core/tables/test_lists.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

using namespace platform;
using testing::HasSubstr;

class StockPickerTest : public TerminalTest {
protected:
    StockPickerTest() { context.firstEntry = false; }

    PickState Run(Key key) {
        context.key = key;
        return terminal.stockPicker.RunStockPicker();
    }
    bool IsFramed(int column, int row) {
        return screen.GetPicture().GetPixel({14 + 78 * column, 59 + 25 * row}) != kBlack;
    }
};

TEST(StockGridTest, TheCursorGoesRoundAndAvoidsEmptyCells) {
    const struct {
        int count;
        int from;
        Key key;
        int to;
    } cases[] = {{113, 2, kUp, 106},      {113, 106, kDown, 2},       {113, 8, kLeft, 15},
                 {113, 15, kRight, 8},    {113, 9, kUp, 1},           {113, 9, kDown, 17},
                 {113, 9, kPageUp, 9},    {113, 9, kPageDown, 112},   {112, 9, kPageDown, 9},
                 {113, 112, kRight, 112}, {113, 112, kUp, 112},       {123, 113, kUp, 121},
                 {123, 117, kUp, 117},    {123, 121, kDown, 113},     {123, 120, kLeft, 122},
                 {123, 122, kRight, 120}, {123, 122, kPageDown, 122}, {123, 122, kPageUp, 0}};
    for (const auto& c : cases)
        EXPECT_EQ(StockGrid::Moved(c.from, c.count, c.key), c.to) << c.from << " " << c.key;
}

TEST_F(StockPickerTest, ShowsTheListPageByPageAndGivesTheWindowItsChoice) {
    MakeMarket(tables, kNeeq, {{"指数"}, {"挂牌", NumberedSecurities(430000, 114)}});
    context.list = kNeeqList;
    EXPECT_EQ(Run(kDown), PickState::kOpen);
    EXPECT_EQ(context.popup, PopupKind::kStockPicker);
    EXPECT_EQ(common::Trim(screen.Text({561, 385, 624, 400})), "N111");
    EXPECT_TRUE(IsFramed(0, 1) && !IsFramed(0, 0));

    Run(kPageDown);
    Run(kRight);
    EXPECT_EQ(common::Trim(screen.Text({1, 55, 638, 442})), "N112 N113");
    EXPECT_TRUE(IsFramed(1, 0) && !IsFramed(0, 1));

    context.typed = "99";
    EXPECT_EQ(Run(kEnter), PickState::kOpen);
    EXPECT_EQ(Run(kEnter), PickState::kChosen);
    EXPECT_EQ(context.stock, StockRef(kNeeq, 1, 113));
    EXPECT_EQ(context.list, kNeeqList);
    EXPECT_EQ(context.popup, PopupKind::kNone);
}

TEST_F(StockPickerTest, OfMatchesAStockStaysOnTheScreenAndAnIndexOpensItsOwn) {
    terminal.lists.searchResults = {{kShenzhen, 1, 0}, {kShanghai, 0, 2}};
    context.list = kCodeMatchList;
    EXPECT_EQ(Run(kEnter), PickState::kChosen);
    EXPECT_EQ(context.list, kAllStocksList);
    EXPECT_FALSE(context.firstEntry);

    context.list = kCodeMatchList;
    Run(kRight);
    EXPECT_EQ(Run(kEnter), PickState::kChosen);
    EXPECT_EQ(context.stock, StockRef(kShanghai, 0, 2));
    EXPECT_EQ(context.number, ScreenNumber::kOverview);
    EXPECT_TRUE(context.firstEntry);
}

TEST_F(StockPickerTest, AWindowThatLeavesClosesItWithoutAChoice) {
    context.list = kMainlandList;
    Run(kRight);
    const Place before = context;
    context.firstEntry = true;
    EXPECT_EQ(Run(kEnter), PickState::kCancelled);
    EXPECT_EQ(Place(context), before);

    context.firstEntry = false;
    context.list = kEmptyList;
    EXPECT_EQ(Run(kDown), PickState::kOpen);
    EXPECT_THAT(screen.Text(), HasSubstr("无设定之股票"));
    EXPECT_EQ(Run(kEnter), PickState::kCancelled);
    EXPECT_EQ(context.popup, PopupKind::kNone);
}

}  // namespace
}  // namespace terminal
