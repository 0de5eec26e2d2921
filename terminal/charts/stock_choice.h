// How a screen of one security comes by it: the user chooses a list, and then a security of that list.
#pragma once

#include <optional>

#include "terminal/core/menus/list_selector.h"

namespace terminal {

class StockChoice {
public:
    explicit StockChoice(Terminal& terminal) : terminal_(terminal) {}

    // Takes the first-entry flag, and asks what the way in left open. From the menus that is a list of this
    // kind; without one it is that of all mainland securities.
    void Begin(std::optional<SelectorKind> lists);
    // Once a pass, with the common keys, until it is true: the window has its list and its security then.
    bool Run();

private:
    Terminal& terminal_;
    // While the list is to be chosen.
    std::optional<SelectorKind> lists_;
};

}  // namespace terminal
