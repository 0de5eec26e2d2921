#include "terminal/core/menus/stock_picker.h"

#include "terminal/core/tables/test_lists.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

using namespace platform;
using testing::HasSubstr;

class StockPickerTest : public TerminalTest {
protected:
    void Open(int list) {
        context.list = list;
        context.move.reset();
        chosen = 0;
        picker.Enter(Entry::kMenus);
        picker.Draw(Due::kAll);
    }
    bool IsFramed(int column, int row) {
        return screen.GetPicture().GetPixel({14 + 78 * column, 59 + 25 * row}) != kBlack;
    }

    int chosen = 0;
    StockPicker picker{terminal, [this] { ++chosen; }};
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
    Open(kNeeqList);
    picker.HandleKey(kDown, "");
    EXPECT_EQ(common::Trim(screen.Text({561, 385, 624, 400})), "N111");
    EXPECT_TRUE(IsFramed(0, 1) && !IsFramed(0, 0));

    picker.HandleKey(kPageDown, "");
    picker.HandleKey(kRight, "");
    EXPECT_EQ(common::Trim(screen.Text({1, 55, 638, 442})), "N112 N113");
    EXPECT_TRUE(IsFramed(1, 0) && !IsFramed(0, 1));

    picker.HandleKey(kEnter, "99");
    EXPECT_EQ(chosen, 0) << "behind a command";
    picker.HandleKey(kEnter, "");
    EXPECT_EQ(chosen, 1);
    EXPECT_EQ(context.stock, StockRef(kNeeq, 1, 113));
    EXPECT_EQ(context.list, kNeeqList);
}

TEST_F(StockPickerTest, OfMatchesEachOpensTheScreenThatSuitsIt) {
    const StockRef share{kShenzhen, 1, 0};
    const StockRef index{kShanghai, 0, 2};
    const struct {
        ScreenCode from;
        int list;
        StockRef chosen;
        Place opened;
    } cases[] = {
        {0x01010100, kNameMatchList, share, {ScreenKind::kScreen, 0x03020100, share, kNameMatchList}},
        {0x01010100, kCodeMatchList, share, {ScreenKind::kScreen, 0x03020100, share, kAllStocksList}},
        {0x03020100, kCodeMatchList, index, {ScreenKind::kScreen, kOtherIndexCode, index, kCodeMatchList}},
        {0x04020203, kNameMatchList, share, {ScreenKind::kScreen, 0x04050203, share, kNameMatchList}},
        {0x04050203, kNameMatchList, index, {ScreenKind::kScreen, 0x04020203, index, kNameMatchList}}};
    for (const auto& c : cases) {
        context.code = c.from;
        terminal.lists.searchResults = {{kShanghai, 1, 0}, c.chosen};
        Open(c.list);
        picker.HandleKey(kRight, "");
        picker.HandleKey(kEnter, "");
        EXPECT_EQ(context, c.opened) << std::hex << context.code;
        EXPECT_EQ(context.move, Entry::kDirect);
    }
}

TEST_F(StockPickerTest, EnterLeadsBackFromAnEmptyList) {
    Open(kEmptyList);
    picker.HandleKey(kDown, "");
    EXPECT_THAT(screen.Text(), HasSubstr("无设定之股票"));
    EXPECT_FALSE(context.move);
    picker.HandleKey(kEnter, "");
    EXPECT_TRUE(context.move);
    EXPECT_EQ(chosen, 0);
}

}  // namespace
}  // namespace terminal
