// The conditions that the screening screens offer ("SELSTK.INI").
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace terminal {

struct ScreeningCondition {
    // What it tests, within its group; above 0.
    int number = 0;
    // Of the threshold as it is shown, from 0 to 9.
    int decimals = 0;
    // "#" stands for the threshold. One that begins with a blank has no tick box.
    std::string text{};
    double threshold = 0;
};

// At most 20, of the section that is named as the group's menu item. None without the file or the section.
std::vector<ScreeningCondition> LoadScreeningSet(std::string_view section);

}  // namespace terminal
