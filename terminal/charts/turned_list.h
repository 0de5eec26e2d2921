// The securities that a screen of one of them leads through by PgUp and PgDn.
#pragma once

#include "terminal/core/paged_list.h"

namespace terminal {

struct Terminal;

class TurnedList {
public:
    explicit TurnedList(Terminal& terminal) : terminal_(terminal) {}

    // Both begin at the window's security.
    void Use(std::vector<StockRef> list);
    // Without the list's indexes, which have screens of their own.
    void UseStocks(std::vector<StockRef> list);

    // Gives the window the next one, going round, and has the page drawn anew. Nothing in an empty list.
    void Turn(Step step);

private:
    Terminal& terminal_;
    std::vector<StockRef> list_;
    int position_ = 0;
};

}  // namespace terminal
