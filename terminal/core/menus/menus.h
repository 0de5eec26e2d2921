// The menus, and the page that shows them.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "platform/screen/picture.h"
#include "terminal/core/screen_context.h"

namespace terminal {

struct Terminal;

// Of the charts.
extern const std::array<const char*, 12> kPeriodNames;

// So many of the overview menus can be opened; the items behind them are screens.
constexpr int kOverviewMenus = 4;

struct Menu {
    int Count() const { return static_cast<int>(items.size()); }

    std::string title;
    // The first is item 1.
    std::vector<std::string> items = {};
};

// As it is now; empty for a code that has none.
Menu MenuOf(const Terminal& terminal, ScreenCode code);
// The text of the item that leads to the code; empty when none does.
std::string MenuTitle(const Terminal& terminal, ScreenCode code);
// The items of the real-time menu: from 3 to 6.
int RealtimePictureCount(const Terminal& terminal);
// Whether the list of the overview menus ends with Shanghai's extra category.
bool HasCompositionItem(const Terminal& terminal);

enum class ItemLayout { kMenu, kPicker };
// The top left corner of the cell of an item, counted from 1.
platform::Point MenuItemPosition(int count, int item, ItemLayout layout);

class Menus {
public:
    explicit Menus(Terminal& terminal) : terminal_(terminal) {}

    // One pass of the page of the window's code. False when it hands over to the Skarvel program.
    bool RunMenuScreen();

    // Of the page last shown.
    int ItemCount() const { return shown_.Count(); }
    int CurrentItem() const { return cursor_; }
    // Leads the window into an item of the page last shown. False when that has no such item.
    bool ChooseItem(int item);

private:
    // A group and a level. The menus of the same ones share their cursor.
    using Kind = std::pair<int, int>;

    bool EnterPage();
    void TakeMenu(ScreenCode code);
    void DrawMenuPage();
    void DrawCursor();
    void MenuKey(Key key);

    Terminal& terminal_;
    Menu shown_;
    Kind kind_;
    int cursor_ = 1;
    // Of the pages that aren't shown, as they were left.
    std::map<Kind, int> cursors_;
    // The items of the overview menu last shown.
    int overviewCount_ = 0;
};

}  // namespace terminal
