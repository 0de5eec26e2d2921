// The menu pages.
#pragma once

#include <array>

#include "platform/screen/picture.h"

namespace terminal {

struct Terminal;

// Of the charts.
extern const std::array<const char*, 12> kPeriodNames;

enum class ItemLayout { kMenu, kPicker };
// The top left corner of the cell of an item, counted from 1.
platform::Point MenuItemPosition(int count, int item, ItemLayout layout);

class Menus {
public:
    explicit Menus(Terminal& terminal) : terminal_(terminal) {}

    // One pass of the page of the window's code. False when it hands over to the Skarvel program.
    bool RunMenuScreen();
    // Of the page last shown.
    int ItemCount() const;

private:
    Terminal& terminal_;
};

}  // namespace terminal
