#include "terminal/core/menus/list_selector.h"

#include "terminal/core/tables/test_lists.h"
#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

using namespace platform;
using enum SelectorKind;
using testing::HasSubstr;
using testing::Not;

class ListSelectorTest : public TerminalTest {
protected:
    ListSelectorTest() {
        context.firstEntry = false;
        terminal.customLists.Reload(kSelfSelectedKind);
    }

    // What the last of the keys gives.
    Selection Run(SelectorKind kind, std::vector<Key> keys) {
        Selection selection;
        for (const Key key : keys) {
            context.key = key;
            selection = terminal.listSelector.RunListSelector(kind);
        }
        return selection;
    }
    std::string Title() { return std::string(common::Trim(screen.Text({100, 10, 540, 42}))); }
    std::string Items() {
        std::string items;
        for (const ShownText& text : screen.GetPicture().ReadTexts({40, 62, 638, 442}))
            items += text.text + " ";
        return items;
    }
    // From 1.
    std::vector<int> FramedCells() {
        std::vector<int> cells;
        for (int cell = 1; cell <= 40; ++cell)
            if (screen.GetPicture().GetPixel(MenuItemPosition(40, cell, ItemLayout::kPicker)) != kBlack)
                cells.push_back(cell);
        return cells;
    }
    void PutBlocks(int kind, std::string_view text) {
        PutFile(BuildBlockFilePath(kind, session.user, session.infoRoot), text);
    }
};

TEST_F(ListSelectorTest, EachKindOffersItsItemsAndTellsTheirLists) {
    MakeMarket(tables, kNeeq, {{"指数"}, {"挂牌公司"}});
    tables.SetExtraCategory({.category = 2, .name = "中证指数", .groups = {"规模", "行业", "主题", "风格"}});
    const struct {
        SelectorKind kind;
        const char* title;
        const char* firstItems;
        // What the fourth item gives.
        int choice;
        int list;
    } cases[] = {
        {kIndexes, "选择指数", "上证指数 上证50 沪深300 深证成指 深证100 ", 3, 0},
        {kOwnLists, "选择自选股", "自选股一 自选股二 ", 3, 259},
        {kCategories, "选择类别", "上证Ａ股 深证Ａ股 深证Ｂ股 挂牌公司 ", 3, 51},
        {kPeriods, "选择周期", "日", 3, 0},
        {kExtraGroups, "选择类别", "规模 行业 主题 风格 ", 3, 107},
        {kBlockGroups, "选择板块", "所有板块 指数板块 行业板块 地域板块 概念板块 ", 3, 3 * 256 + 511},
        // This Shenzhen has no small board.
        {kScreeningScopes, "选择类别", "沪深Ａ股 上证Ａ股 深证Ａ股 自选股一 ", 4, 256}};
    for (const auto& c : cases) {
        EXPECT_EQ(Run(c.kind, {kNoKey, kRight, kRight, kRight}).state, PickState::kOpen);
        EXPECT_EQ(context.popup, PopupKind::kListSelector);
        EXPECT_EQ(Title(), c.title);
        EXPECT_THAT(Items(), testing::StartsWith(c.firstItems));

        const Selection selection = Run(c.kind, {kEnter});
        EXPECT_EQ(selection.state, PickState::kChosen);
        EXPECT_EQ(selection.choice, c.choice) << c.title;
        EXPECT_EQ(selection.list, c.list) << c.title;
        EXPECT_EQ(context.popup, PopupKind::kNone);
        EXPECT_EQ(context.key, kNoKey);
    }
}

TEST_F(ListSelectorTest, TheCursorStaysWithinItsPage) {
    MakeMarket(tables, kHongKong, {{"指数", NumberedSecurities(0, 40)}});
    const std::pair<std::vector<Key>, int> cases[] = {{{kUp}, 1},
                                                      {{kDown, kDown, kUp}, 5},
                                                      {{kLeft, kDown}, 40},
                                                      {{kLeft, kRight}, 1},
                                                      {{kRight, kPageUp}, 41},
                                                      {{kPageDown, kUp}, 41},
                                                      {{kPageDown, kLeft}, 45},
                                                      {{kPageDown, kDown, kRight}, 41},
                                                      {{kPageDown, kRight, kDown}, 42},
                                                      {{kPageDown, kRight, kPageDown}, 1}};
    for (const auto& [keys, item] : cases) {
        Run(kIndexes, keys);
        EXPECT_EQ(FramedCells(), std::vector{(item - 1) % 40 + 1});
        EXPECT_EQ(Items() == "N35 N36 N37 N38 N39 ", item > 40);
        EXPECT_THAT(screen.Text(), HasSubstr("PgUp/PgDn翻页"));
        EXPECT_EQ(Run(kIndexes, {kEnter}).choice, item - 1);
    }

    MakeMarket(tables, kHongKong, {{"指数", NumberedSecurities(0, 100)}});
    EXPECT_EQ(Run(kIndexes, {kPageDown, kLeft, kEnter}).choice, 79);
    EXPECT_EQ(Run(kOwnLists, {kRight, kPageDown, kEnter}).choice, 1);
    EXPECT_THAT(screen.Text(), Not(HasSubstr("翻页")));
}

TEST_F(ListSelectorTest, ABlockIsChosenWithinItsKindWhichStaysUntilAReset) {
    Run(kBlocks, {kNoKey});
    EXPECT_EQ(Items(), "指数板块 行业板块 地域板块 概念板块 ");
    terminal.listSelector.Reset();

    PutBlocks(5, "[旧的]\n");
    terminal.customLists.Reload(5);
    PutBlocks(5, "[银行]\n[酿酒]\n");
    EXPECT_EQ(Run(kBlocks, {kDown, kEnter}).state, PickState::kOpen);
    EXPECT_EQ(Title(), "选择咨讯厂商");
    EXPECT_EQ(Items(), "银行 酿酒 ");
    const Selection selection = Run(kBlocks, {kRight, kEnter});
    EXPECT_EQ(selection.choice, 5 * 256 + 1);
    EXPECT_EQ(selection.list, CustomListNumber(5, 1));

    Run(kBlocks, {kNoKey});
    EXPECT_EQ(Title(), "选择咨讯厂商");
    terminal.listSelector.Reset();
    Run(kBlocks, {kNoKey});
    EXPECT_EQ(Title(), "选择板块");
}

TEST_F(ListSelectorTest, OneItemIsChosenAtOnceAndNoneNever) {
    EXPECT_EQ(Run(kExtraGroups, {kLeft, kEnter, kEnter}).state, PickState::kOpen);
    EXPECT_EQ(FramedCells(), std::vector<int>());
    EXPECT_EQ(Run(kExtraGroups, {kEsc}).state, PickState::kCancelled);
    EXPECT_EQ(context.key, kEsc);

    tables.SetExtraCategory({.category = 2, .name = "中证指数", .groups = {"规模"}});
    EXPECT_EQ(Run(kExtraGroups, {kNoKey}).list, 104);
}

TEST_F(ListSelectorTest, ACommandChoosesNothing) {
    context.typed = "99";
    EXPECT_EQ(Run(kOwnLists, {kRight, kEnter}).state, PickState::kOpen);
    EXPECT_EQ(context.typed, "");

    // A command that led the window away cancels.
    context.firstEntry = true;
    EXPECT_EQ(Run(kOwnLists, {kEnter}).state, PickState::kCancelled);
    EXPECT_EQ(context.popup, PopupKind::kNone);
}

}  // namespace
}  // namespace terminal
