#include "terminal/core/menus/menus.h"

#include "terminal/core/menus/test_keys.h"

namespace terminal {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::Not;

class MenusTest : public KeysTest {
protected:
    std::vector<Point> PlacesOf(std::string_view start) {
        std::vector<Point> places;
        for (const auto& shown : screen.GetPicture().ReadTexts(kWorkArea))
            if (shown.text.starts_with(start)) places.push_back(shown.at);
        return places;
    }
    // The item under the cursor; 0 on an empty menu.
    int CurrentItem() {
        const int count = MenuOf(terminal, context.code).Count();
        const std::vector<Point> cursors = PlacesOf("→");
        for (int item = 1; item <= count; ++item)
            if (cursors == std::vector{MenuItemPosition(count, item, ItemLayout::kMenu)}) return item;
        return 0;
    }
};

TEST(MenuItemPositionTest, FillsColumnsOnMenusAndRowsOnPickers) {
    struct Case {
        int count;
        int item;
        ItemLayout layout;
        Point at;
    };
    using enum ItemLayout;
    for (const Case& c : {Case{12, 12, kMenu, {164, 390}},
                          {13, 12, kMenu, {6, 390}},
                          {13, 13, kMenu, {326, 60}},
                          {24, 24, kMenu, {326, 390}},
                          {25, 18, kMenu, {6, 408}},
                          {25, 19, kMenu, {217, 51}},
                          {42, 37, kMenu, {428, 51}},
                          {80, 40, kPicker, {488, 406}},
                          {80, 46, kPicker, {196, 102}}})
        EXPECT_EQ(MenuItemPosition(c.count, c.item, c.layout), c.at) << c.item << " of " << c.count;
}

TEST_F(MenusTest, DrawsTitleAndNumberedItems) {
    session.site.productTitle = "样 本";
    terminal.infoMenus.broker.title = "营业部";
    Start(kTopMenuCode);
    EXPECT_THAT(PlacesOf("样"), ElementsAre(Point{285, 16}));
    EXPECT_THAT(PlacesOf("２．报价分析"), ElementsAre(Point{54, 90}));
    EXPECT_THAT(PlacesOf("１４．营业部"), ElementsAre(Point{350, 90}));
    EXPECT_THAT(screen.Text(), Not(HasSubstr("Skarvel")));

    terminal.configuration.captions.indicators[41] = "最后";
    Start(0x04010100);
    EXPECT_THAT(PlacesOf("４２．最后"), ElementsAre(Point{444, 156}));
    EXPECT_THAT(screen.Text(), Not(HasSubstr("报价分析")));
}

TEST_F(MenusTest, TheCursorMovesAndLeavesNoTrace) {
    struct Case {
        ScreenCode menu;
        const char* keys;
        int item;
    };
    for (const Case& c : {Case{0, "Up", 18},
                          {0, "Up Down", 1},
                          {0, "Left", 1},
                          {0, "Right Right", 13},
                          {0, "Up Left Down Right", 7},
                          {0x04010100, "Right Right Up Left", 18}}) {
        Start(c.menu);
        Press("F1");
        Start(c.menu);
        Press(c.keys);
        EXPECT_EQ(CurrentItem(), c.item) << c.keys;
    }
}

TEST_F(MenusTest, AMenuKeepsItsCursorUnlessEscLeftIt) {
    Press("F2 F3 Esc");
    EXPECT_EQ(CurrentItem(), 3);
    Press("Esc Esc");
    EXPECT_EQ(CurrentItem(), 2);
    Press("Enter");
    EXPECT_EQ(CurrentItem(), 1);

    Press("0 Enter F1 F1 Down 0 Enter F1 F2");
    EXPECT_EQ(CurrentItem(), 2);
    Press("0 Enter F1 F3");
    EXPECT_EQ(CurrentItem(), 1) << "an overview menu of another length";
}

TEST_F(MenusTest, AnEmptyMenuSaysSoAndCanBeLeft) {
    for (const ScreenCode code : {0x01040000, 0x0C000000}) {
        Start(code);
        Press("Down Enter F1");
        EXPECT_EQ(context.code, code);
        EXPECT_THAT(screen.Text(), HasSubstr("本菜单项无内容！"));
        Press("Esc");
        EXPECT_EQ(context.code, ParentScreenCode(code));
    }
    AddMarket(kHongKong, 2);
    EXPECT_THAT(MenuOf(terminal, 0x01040000).items, ElementsAre("恒生指数"));
}

TEST_F(MenusTest, ItemsFollowWhatIsInstalled) {
    EXPECT_EQ(MenuOf(terminal, 0x01000000).Count(), 4);
    AddExtraCategory();
    EXPECT_EQ(MenuTitle(terminal, kIndexCompositionCode), "中证指数");

    EXPECT_THAT(MenuOf(terminal, 0x03010000).items, ElementsAre("分时走势图", "买卖力道", "量比指标"));
    session.level2Rights[kShenzhen] = true;
    EXPECT_EQ(RealtimePictureCount(terminal), 5);
    AddMarket(kFutures, 3);
    EXPECT_EQ(RealtimePictureCount(terminal), 6);
    EXPECT_EQ(MenuTitle(terminal, 0x03010400), "持仓量指标");
    EXPECT_EQ(MenuTitle(terminal, 0x02010100), "");
}

TEST_F(MenusTest, NumbersWithoutAnOverviewAreNeitherShownNorChosen) {
    AddExtraCategory();
    Press("F1");
    EXPECT_THAT(PlacesOf("５"), IsEmpty());
    Press("F5 6 Enter Down Down Down Down");
    EXPECT_EQ(CurrentItem(), 7);
    Press("Up");
    EXPECT_EQ(CurrentItem(), 4);
    Press("F7");
    EXPECT_EQ(context.code, kIndexCompositionCode);

    terminal.configuration.overviewMenus = {{}, {}};
    tables.SetExtraCategory({});
    Start(0x01000000);
    Press("Down Up Right Enter");
    EXPECT_EQ(CurrentItem(), 1);
}

TEST_F(MenusTest, HandsOverOnlyWhenItsModeAllows) {
    struct Case {
        SiblingMode mode;
        int position;
        bool handsOver;
    };
    using enum SiblingMode;
    for (const Case& c : {Case{kAlways, 7, true},
                          {kOutOfSession, 120, true},
                          {kOutOfSession, 240, true},
                          {kOutOfSession, 121, false}}) {
        session.switches.siblingMode = c.mode;
        tables.SetTrendIndex(kShanghai, 0, c.position);
        Start(kTopMenuCode);
        Press("19 Enter");
        EXPECT_EQ(context.ending == Ending::kHandOver, c.handsOver) << c.position;
    }
    EXPECT_EQ(context.code, kTopMenuCode);
    EXPECT_THAT(PlacesOf("请在中午休市或下午收盘后使用Skarvel!"), ElementsAre(Point{175, 424}));
}

}  // namespace
}  // namespace terminal
