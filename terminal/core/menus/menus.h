// The menus, and the page that shows them. From the top menu nothing leads back.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "platform/screen/picture.h"
#include "terminal/core/menus/page.h"

namespace terminal {

// The periods of a chart's bars.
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

enum class ItemLayout { kMenu, kPicker };
// The top left corner of the cell of an item, counted from 1.
platform::Point MenuItemPosition(int count, int item, ItemLayout layout);

class Menus : public Page {
public:
    explicit Menus(Terminal& terminal) : terminal_(terminal) {}

    // The item of the Skarvel program ends the run instead.
    void Enter(Entry entry) override;
    // Chooses an item by its number, or the one under the cursor.
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void Draw(Due due) override;
    void Leave() override;
    std::string_view HelpTopic() const override;

private:
    // A group and a level. The menus of the same ones share their cursor.
    using Kind = std::pair<int, int>;

    int ItemCount() const { return shown_.Count(); }
    // The extra category keeps its number when there are fewer overview menus before it.
    bool IsGap(int item) const { return kind_ == Kind{kOverviewGroup, 0} && shown_.items[item - 1].empty(); }
    void TakeMenu(ScreenCode code);
    // False when there is no such item.
    bool ChooseItem(int item);
    void DrawMenuPage();
    void DrawCursor();

    Terminal& terminal_;
    Menu shown_;
    Kind kind_;
    int cursor_ = 1;
    // Of the pages that aren't shown, as they were left.
    std::map<Kind, int> cursors_;
    // The items of the overview menu last shown.
    int overviewCount_ = 0;
    bool hasRefused_ = false;
};

}  // namespace terminal
