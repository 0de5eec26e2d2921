// The securities that a screen of one of them leads through by PgUp and PgDn.
#pragma once

#include "terminal/core/paged_list.h"
#include "terminal/core/tables/stock_lists.h"

namespace terminal {

class TurnedList {
public:
    // The list's indexes are left out, since they have screens of their own.
    void UseStocks(std::vector<StockRef> list, StockRef shown) {
        std::erase_if(list, [](StockRef stock) { return stock.IsIndex(); });
        UseAll(std::move(list), shown);
    }
    void UseAll(std::vector<StockRef> list, StockRef shown) {
        list_ = std::move(list);
        position_ = PositionInList(list_, shown);
    }

    // Goes round. Nothing in an empty list.
    std::optional<StockRef> Turn(Step step) {
        if (list_.empty()) return {};
        position_ = Stepped(position_, step, static_cast<int>(list_.size()));
        return list_[position_];
    }

private:
    std::vector<StockRef> list_;
    int position_ = 0;
};

}  // namespace terminal
